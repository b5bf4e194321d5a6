// Newer browsers answer with a promise. As the result of an effect React would take it for the clean-up, and end the application when the
// user leaves the page: with these types it does not compile.

type ScrollPlace = [place: ScrollToOptions] | [x: number, y: number]

interface Element {
  scrollIntoView(place?: boolean | ScrollIntoViewOptions): Promise<void> | undefined
  scrollTo(...place: ScrollPlace): Promise<void> | undefined
}

interface Window {
  scrollTo(...place: ScrollPlace): Promise<void> | undefined
}
