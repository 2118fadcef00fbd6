/** A member, an account, or a member of something shared: each kind of record fills other fields. */
export interface NamedPerson {
  /** the name under which the user keeps him */
  nickName?: string | null
  /** his own: the name of his account comes second */
  userNickName?: string | null
  userName?: string | null
}

const unknown = '未知'

/** The name that a person gave himself, with the user's own name for him: "小芳(妈妈)". */
export function personName({ nickName, userNickName, userName }: NamedPerson): string {
  const own = userNickName || (userName === unknown ? '' : userName)
  if (!own) return nickName || userName || ''
  return nickName && nickName !== own && userName !== unknown ? `${own}(${nickName})` : own
}
