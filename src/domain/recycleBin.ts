import { toDate } from './dates.ts'

const kept = 10 * 24 * 60 * 60 * 1000

/** What was deleted within the last ten days is in the recycle bin. Without a readable time nobody knows. */
export const isRecent = ({ updateTime }: { updateTime?: string }, now: Date): boolean =>
  Boolean(updateTime) && now.getTime() - toDate(updateTime).getTime() <= kept
