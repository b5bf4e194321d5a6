/** The way through the phone's settings. */
export function SettingsSteps({ steps }: { steps: readonly string[] }) {
  return (
    <ol className="list-decimal pl-5 text-sm">
      {steps.map((step) => (
        <li key={step}>{step}</li>
      ))}
    </ol>
  )
}
