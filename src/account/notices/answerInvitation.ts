import { isSuccess } from '@/contract/core.ts'
import type { Reply } from '@/contract/core.ts'
import type { PushMessage } from '@/contract/pushMessage.ts'
import type { InvitationAnswer } from '@/contract/sharing.ts'
import { logCase, logChest } from '@/shell/records/activityLog.ts'
import { $get, $post, isNotThere } from '@/shell/backend/http.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'
import type { News } from '@/shell/state/tellScreens.ts'

/** What an invitation is about is told by its words alone. */
interface Kind {
  word: string
  send: (notice: PushMessage, answer: InvitationAnswer) => Promise<Reply<unknown>>
  /** screens that have something new once it was accepted */
  news: News[]
  onAccepted?: (notice: PushMessage) => void
}

const answerAt =
  (path: '/medicine/processInvitation' | '/case/processInvitation' | '/remind/processInvitation'): Kind['send'] =>
  async (notice, type) =>
    (await $post(path, notice, { type })).data

const kinds: Kind[] = [
  {
    word: '用药分享',
    send: ({ id }, answer) => $get('/remind/share/bind', { messageId: id, accept: answer === 1 }),
    news: ['reminders'],
  },
  {
    word: '药箱',
    send: answerAt('/medicine/processInvitation'),
    news: ['chest'],
    onAccepted: ({ updateBy, createBy }) => logChest({ id: updateBy }, 'memberJoined', { operatorName: createBy }),
  },
  {
    word: '诊籍',
    send: answerAt('/case/processInvitation'),
    news: ['chest', 'cases'],
    onAccepted: ({ updateBy, createBy }) => logCase(updateBy, 'memberJoined', { operatorName: createBy }),
  },
  // Somebody wants to look after the user.
  { word: '', send: answerAt('/remind/processInvitation'), news: ['chest', 'reminders'] },
]

/**
 * The word that counts, empty for an invitation to be somebody's member. People call themselves, their chests and their cases
 * as they like: after "邀请你" it is the word that comes first, and none beside "成员". In any other text it is the first of
 * the list.
 */
export function subjectOf({ message }: Pick<PushMessage, 'message'>): string {
  const words = kinds.map(({ word }) => word).filter(Boolean)
  const [, asked = ''] = message.split(/邀请你(.*)/s)
  const [first] = words
    .filter((word) => asked.includes(word))
    .sort((one, other) => asked.indexOf(one) - asked.indexOf(other))
  if (first || asked.includes('成员')) return first ?? ''
  return words.find((word) => message.includes(word)) ?? ''
}

/** Accepts (1) or refuses (2). Resolves to the backend's reply; a failure has been told. */
export async function answerInvitation(
  notice: PushMessage,
  answer: InvitationAnswer,
): Promise<Reply<unknown> | undefined> {
  const kind = kinds.find(({ word }) => word === subjectOf(notice))!
  const gone = { code: 401, msg: '邀请已失效，对方可能已删除' } as const
  const reply = await kind.send(notice, answer).catch((error) => (isNotThere(error) ? gone : undefined))
  // Without an answer he may have joined all the same.
  if (answer === 1 && (!reply || isSuccess(reply))) tellScreens(...kind.news)
  if (answer === 1 && isSuccess(reply)) kind.onAccepted?.(notice)
  return reply
}
