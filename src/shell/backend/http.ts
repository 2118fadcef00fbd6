import type { BodyOf, DataOf, GetPath, PostPath, QueryOf, Spec } from '@/contract/index.ts'
import { isSuccess } from '@/contract/core.ts'
import type { ApiReply, Reply } from '@/contract/core.ts'
import { checkedData } from '@/contract/replies.ts'
import { settings } from '@/settings.ts'
import { isSigningIn } from '../navigation/guards.ts'
import { readShown } from '../screen/onSeenAgain.ts'
import { $routPush, router } from '../navigation/router.ts'
import { localStore, sessionFlags } from '../state/storage.ts'
import { now } from '../time/now.ts'
import { noteServerTime } from '../time/serverClock.ts'
import { ToastError } from '../toast/toast.ts'
import { countChange } from './changesSent.ts'
import { checkLarge } from './largeReply.ts'
import { HttpError, send } from './transport.ts'
import type { HttpRequest, HttpResponse } from './transport.ts'

/**
 * The one way to the backend, with the central handling of every failure:
 *
 *     const members = await $read('/remind/takeUserList')          // undefined after a failure: show it as one
 *     const medicine = await $find('/medicine/findById', { id })   // null: somebody has deleted it, or shares it no longer
 *     const reply = await $get('/drink/getDrinkInfo', { userId })  // the whole reply, when its refusal has words to show
 *     const { data: done } = await $post('/drink/clockIn', { drinkId }, { count })  // path, body, query
 *
 * A new record whose answer may be lost is made with `$create`.
 */

export const loginExpired = '登录已过期，请重新登录'
const unreadable = '请求失败，请稍后重试'
const offlineMessage = '网络不可用，请检查你的网络设置'

/** A reply whose code the backend sent to say no. */
export class BizError extends Error {
  readonly bizCode: ApiReply['code']
  readonly bizMsg: ApiReply['msg']
  readonly bizData: unknown
  constructor(message: string, { code, msg }: ApiReply, body: unknown) {
    super(message)
    this.bizCode = code
    this.bizMsg = msg
    this.bizData = body
  }
}

export interface GetOptions {
  /** the caller shows the failure itself: no central toast for a business code */
  skipBizToast?: boolean
  /** the screen that asks says itself that the record is gone: no toast does so as well */
  saysGone?: boolean
  /** the user has not asked for it: no toast tells of a failure, and an expired login shows with the next request that he has */
  isUnseen?: boolean
  /** cancels the request: its promise then never settles */
  signal?: AbortSignal
}

interface RequestOptions extends GetOptions {
  /** the caller finds out what became of a request that was not answered: no toast says that it has failed */
  settlesDoubt?: boolean
}

async function request(
  { path, ...rest }: Pick<HttpRequest, 'method' | 'query' | 'body'> & { path: string },
  options: RequestOptions = {},
): Promise<HttpResponse> {
  const { isUnseen, skipBizToast, settlesDoubt, signal } = options
  const askedAt = now()
  const isChange = rest.method === 'POST'
  if (isChange) countChange(path)
  let response: HttpResponse
  try {
    if (!navigator.onLine) throw new HttpError('offline', offlineMessage)
    response = await send({ ...rest, url: apiAddress(path), headers: requestHeaders(), signal })
  } catch (error) {
    if (isUnseen) throw error
    if (!settlesDoubt || !mayHaveArrived(error)) showFailure(failureMessage(error))
    if (error instanceof HttpError && error.response?.status === 401) void openLogin()
    throw error
  } finally {
    if (isChange) countChange(path)
  }
  try {
    checkCode(response.data, options)
  } catch (error) {
    // A question by POST changes nothing: whoever asks sees for himself that there is none.
    if (isChange && isNotThere(error) && !/\/get[^/]*$/.test(path)) readShown()
    throw error
  }
  noteServerTime(askedAt, response.headers)
  const reply = response.data as ApiReply
  if (String(reply.code) === '200') {
    try {
      const check = (data: unknown) => checkedData(rest.method, path, data)
      reply.data = response.isLarge ? await checkLarge(reply.data, check) : check(reply.data)
    } catch (error) {
      if (!skipBizToast && !isUnseen) showFailure(unreadable)
      throw new BizError(unreadable, {}, error)
    }
  }
  return response
}

export const apiAddress = (path: string): string => `${settings.apiBase}/api${path}`

/** For what must ask the backend by itself. */
export const requestHeaders = () => ({
  'Content-Type': 'application/json',
  Token: localStore.known('token') ?? settings.fallbackToken,
  Model: encodeURIComponent(localStore.get('userAgent') ?? 'null'),
})

/**
 * For an answer that is read while it comes, which `$post` can't do:
 *
 *     fetch(apiAddress('/ai/message/add'), { method: 'POST', headers: streamHeaders(), body: JSON.stringify(question) })
 *
 * Nothing of the central handling applies. Without a login no `Token` is sent.
 */
export function streamHeaders(): Record<string, string> {
  const token = localStore.known('token')
  return {
    'Content-Type': 'application/json',
    Accept: 'text/event-stream',
    ...(token && { Token: token }),
    Model: encodeURIComponent(localStore.get('userAgent') ?? ''),
  }
}

const businessMessages: Record<string, string> = {
  1001: loginExpired,
  1002: '权限不足，请检查您的权限',
  1003: '参数错误，请检查输入信息',
  1004: '数据不存在',
  1005: '操作失败，请重试',
}

/** Lets code 200 and 401 pass, and raises an error for every other one. */
function checkCode(body: unknown, { isUnseen, skipBizToast, saysGone, settlesDoubt }: RequestOptions): void {
  const reply: ApiReply = body !== null && typeof body === 'object' ? body : {}
  const code = String(reply.code)
  if (code !== '200' && code !== '401') {
    const message = businessMessages[code] ?? (reply.msg || unreadable)
    const error = new BizError(message, reply, body)
    if (isUnseen) throw error
    const isTold = skipBizToast || (saysGone && isNotThere(error)) || (settlesDoubt && mayHaveArrived(error))
    if (!isTold) showFailure(message)
    if (code === '1001') void openLogin()
    throw error
  }
  if (String(reply.errCode) === '2') {
    const error = new BizError('登录已过期', reply, body)
    if (isUnseen) throw error
    showFailure(loginExpired)
    void openLogin()
    throw error
  }
}

const statusMessages: Record<number, string> = {
  401: loginExpired,
  403: '权限不足，无法访问该资源',
  404: '请求的资源不存在',
  408: '请求超时，请检查网络连接',
  500: '服务器内部错误，请稍后重试',
  502: '网关错误，请稍后重试',
  503: '服务暂时不可用，请稍后重试',
  504: '网关超时，请稍后重试',
}

function failureMessage(error: unknown): string {
  if (!(error instanceof HttpError) || error.reason === 'unsent') return '请求配置错误，请检查网络设置'
  if (error.reason === 'offline') return offlineMessage
  if (error.response) {
    const { status, data } = error.response
    const message = (data as { message?: string } | null)?.message
    return (
      statusMessages[status] ?? (message || (status === 400 ? '请求参数错误，请检查输入信息' : `请求失败 (${status})`))
    )
  }
  if (!navigator.onLine) return '网络不可用，请检查网络连接'
  return error.reason === 'timeout' ? '请求超时，请检查网络连接' : '服务器无响应，请稍后重试'
}

/** Whether the backend says that the account has no such record: it was deleted, or is not shared with it any more. */
export const isNotThere = (error: unknown): boolean =>
  error instanceof BizError && ['1002', '1004'].includes(String(error.bizCode))

/** A success without the record that was asked for says the same. */
export function noRecord(message: string, { saysGone }: GetOptions = {}): never {
  if (!saysGone) showFailure(message)
  throw new BizError(message, { code: 1004 }, undefined)
}

/** Whether the backend may have done what it was asked to, though no answer came or only a broken one. */
export function mayHaveArrived(error: unknown): boolean {
  if (error instanceof BizError) return error.bizCode === undefined
  if (!(error instanceof HttpError) || error.reason === 'offline' || error.reason === 'unsent') return false
  return (error.response?.status ?? 500) >= 500
}

/** Whether the backend no longer knows the login that the request came with. The login screen opens by itself. */
export function saysExpired(error: unknown): boolean {
  if (error instanceof HttpError) return error.response?.status === 401
  return (
    error instanceof BizError &&
    (String(error.bizCode) === '1001' || String((error.bizData as ApiReply | null)?.errCode) === '2')
  )
}

function showFailure(message: string): void {
  ToastError(message, 1500, 'toast-width')
}

/** Opens the login screen with the way back to the screen that is shown, or is just about to be. */
export async function openLogin(): Promise<void> {
  await router.isReady().catch(() => {})
  const { path, fullPath } = router.currentRoute.value
  sessionFlags.set('loginExpired', 'Y')
  if (!isSigningIn(path)) await $routPush({ path: '/login', query: { redirect: fullPath } })
}

type QueryArgument<E> =
  QueryOf<E> extends undefined
    ? [query?: Record<never, never>]
    : {} extends QueryOf<E>
      ? [query?: QueryOf<E>]
      : [query: QueryOf<E>]

/** Resolves to the reply body. Ask `isSuccess` before its `data` is used. */
export async function $get<Path extends GetPath>(
  path: Path,
  ...[query, options]: [...QueryArgument<Spec<'GET', Path>>, options?: GetOptions]
): Promise<Reply<DataOf<Spec<'GET', Path>>>> {
  const response = await request({ method: 'GET', path, query }, options as GetOptions | undefined)
  return response.data as Reply<DataOf<Spec<'GET', Path>>>
}

/** The data of a successful reply, or undefined after any failure. What it may tell the user, `$get` has shown already. */
export async function $read<Path extends GetPath>(
  path: Path,
  ...rest: [...QueryArgument<Spec<'GET', Path>>, options?: GetOptions]
): Promise<DataOf<Spec<'GET', Path>> | undefined> {
  const reply = await $get(path, ...rest).catch(() => undefined)
  // A success may come without data: that is no failure.
  return isSuccess(reply) ? (reply.data ?? (null as DataOf<Spec<'GET', Path>>)) : undefined
}

/** One record, as `$read`; null when the account has no such record, or has it no more: the caller says so. */
export async function $find<Path extends GetPath>(
  path: Path,
  ...[query, options]: [...QueryArgument<Spec<'GET', Path>>, options?: GetOptions]
): Promise<DataOf<Spec<'GET', Path>> | null | undefined> {
  try {
    const response = await request({ method: 'GET', path, query }, { ...(options as GetOptions), saysGone: true })
    const reply = response.data as Reply<DataOf<Spec<'GET', Path>>>
    return isSuccess(reply) ? (reply.data ?? null) : undefined
  } catch (error) {
    return isNotThere(error) ? null : undefined
  }
}

export interface PostResponse<Data> {
  status: number
  /** login replies carry the new token here */
  headers: Record<string, string | undefined>
  data: Reply<Data>
}

type PostArguments<E> =
  QueryOf<E> extends undefined
    ? BodyOf<E> extends undefined
      ? [body?: Record<never, never>]
      : [body: BodyOf<E>]
    : [body: BodyOf<E> extends undefined ? Record<never, never> : BodyOf<E>, query: QueryOf<E>]

const postWith =
  (options?: RequestOptions) =>
  async <Path extends PostPath>(
    path: Path,
    ...[body, query]: PostArguments<Spec<'POST', Path>>
  ): Promise<PostResponse<DataOf<Spec<'POST', Path>>>> =>
    (await request({ method: 'POST', path, query, body: body ?? {} }, options)) as PostResponse<
      DataOf<Spec<'POST', Path>>
    >

/** Resolves to the whole response: its `data` is the reply body. */
export const $post = postWith()

/** `$post` for what a screen shows: see `saysGone`. */
export const postToShow = postWith({ saysGone: true })

/**
 * `$post` for whoever finds out what became of a request whose answer is lost. Until then no toast says that it has failed;
 * `tellFailure` does so afterwards.
 */
export const postInDoubt = postWith({ settlesDoubt: true })

/** `postUnseen` for whoever has to know why it failed: it rejects as `$post` does. */
export const postSilently = postWith({ isUnseen: true })

/**
 * `$post` for what the user has not asked for, such as a count, a log or a second look: right after something that he did,
 * words of its failure would say that this had failed. It never rejects, and resolves to undefined then.
 */
export const postUnseen = async <Path extends PostPath>(
  path: Path,
  ...rest: PostArguments<Spec<'POST', Path>>
): Promise<PostResponse<DataOf<Spec<'POST', Path>>> | undefined> => postSilently(path, ...rest).catch(() => undefined)

export const tellFailure = (error: unknown): void =>
  showFailure(error instanceof BizError ? error.message : failureMessage(error))
