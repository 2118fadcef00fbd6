import { historySettled } from '@/shell/historyEntry.ts'

/** The phone's Back key, until the application has followed. The browser itself takes its time to go back. */
export async function back(): Promise<void> {
  await historySettled()
  const gone = new Promise((resolve) => window.addEventListener('popstate', resolve, { once: true }))
  history.back()
  await gone
  // The router decides in a few steps.
  await new Promise((resolve) => setTimeout(resolve, 20))
  await historySettled()
}
