/**
 * Resolves once the page has drawn what it has: for work that must not hold up what the user waits for.
 * A page in the background draws nothing: there, a short while will do.
 */
export const framePainted = (): Promise<void> =>
  new Promise((resolve) => {
    window.requestAnimationFrame(() => window.setTimeout(resolve))
    window.setTimeout(resolve, 100)
  })
