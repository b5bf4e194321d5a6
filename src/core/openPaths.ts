let leadsToPage: (path: string) => boolean = () => false

/** The application, which knows all pages, answers for them. */
export function registerOpenPaths(test: typeof leadsToPage): void {
  leadsToPage = test
}

/** Whether an address leads to a page. */
export const isPathOpen = (path: string): boolean => leadsToPage(path)
