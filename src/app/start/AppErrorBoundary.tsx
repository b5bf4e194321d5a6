/*
 * Replaces the application with a plain page when rendering below it throws. For a code module
 * that failed to load it also starts a guarded reload by itself; otherwise the button is the way
 * out.
 */
import { Component, type ReactNode } from 'react'
import { isFailedModule } from '#/core/lateCode'
import { reloadAfterFailedModule } from './reloadGuard'

export class AppErrorBoundary extends Component<{ children: ReactNode }, { failed: boolean }> {
  override state = { failed: false }

  static getDerivedStateFromError() {
    // Nothing sets this back to false, so the page stays until a reload.
    return { failed: true }
  }

  override componentDidCatch(error: unknown) {
    // The reload is a side effect, so it is not in getDerivedStateFromError, which React calls
    // while rendering.
    if (isFailedModule(error)) void reloadAfterFailedModule()
  }

  override render() {
    if (!this.state.failed) return this.props.children
    // Plain elements: whatever failed may have been part of the screen kit.
    return (
      <main className="grid min-h-dvh place-items-center bg-page px-6 text-center">
        <div>
          <h1 className="font-bold text-2xl">Xatolik yuz berdi</h1>
          <p className="mt-2 text-ink-2">Kutilmagan xatolik yuz berdi. Sahifani qayta yuklab ko'ring.</p>
          <button
            type="button"
            className="mt-6 h-12 rounded-field bg-primary px-6 font-semibold text-white"
            onClick={() => location.reload()}
          >
            Qayta yuklash
          </button>
        </div>
      </main>
    )
  }
}
