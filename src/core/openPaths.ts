let leadsToPage: (path: string) => boolean = () => false

/** The application, which knows all pages, answers for them. */
export function registerOpenPaths(test: typeof leadsToPage): void {
  leadsToPage = test
}

/** Whether an address leads to a page that exists. A link to one that is not built yet would be a dead end, so it is left out. */
export const isPathOpen = (path: string): boolean => leadsToPage(path)
