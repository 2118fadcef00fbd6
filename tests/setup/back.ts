import { isNavigationFailure, NavigationFailureType, START_LOCATION } from 'vue-router'
import { historySettled } from '@/shell/navigation/historyEntry.ts'
import { router } from '@/shell/navigation/router.ts'

const stepTaken = () => new Promise((resolve) => window.addEventListener('popstate', resolve, { once: true }))

/** Resolves once the router has followed a step, or has taken it back: that is a step of its own. */
const routerFollowed = () =>
  new Promise<unknown>((resolve) => {
    const stop = router.afterEach((_to, _from, failure) => {
      stop()
      resolve(isNavigationFailure(failure, NavigationFailureType.aborted) && stepTaken())
    })
  })

/** The phone's Back key, until the application has followed. The browser itself takes its time to go back. */
export async function back(): Promise<void> {
  await historySettled()
  // Before its first screen the router follows nobody.
  const followed = router.currentRoute.value === START_LOCATION ? stepTaken() : routerFollowed()
  history.back()
  await followed
  await historySettled()
}
