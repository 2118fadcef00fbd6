import axios, { AxiosError, AxiosHeaders, isAxiosError, isCancel } from 'axios'
import type { AxiosResponse, InternalAxiosRequestConfig } from 'axios'
import type { BodyOf, DataOf, GetPath, PostPath, QueryOf, Spec } from '@/contract/index.ts'
import type { ApiReply, Reply } from '@/contract/core.ts'
import { settings } from '@/settings.ts'
import { $routPush, router } from './router.ts'
import { localStore } from './storage.ts'
import { ToastError } from './toast.ts'

/** The one way to the backend: `$get` and `$post`, with the central handling of every failure. */

declare module 'axios' {
  interface AxiosRequestConfig {
    /** the caller shows the failure itself: no central toast for a business code */
    skipBizToast?: boolean
  }
}

export const HOST = '/api'
const loginExpired = '登录已过期，请重新登录'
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

class OfflineError extends Error {}

export const httpClient = axios.create({ baseURL: settings.apiBase + HOST, timeout: 30_000 })

function requestInterceptor(config: InternalAxiosRequestConfig): InternalAxiosRequestConfig {
  if (!navigator.onLine) throw new OfflineError(offlineMessage)
  config.headers = new AxiosHeaders({
    'Content-Type': 'application/json',
    Token: localStore.known('token') ?? settings.fallbackToken,
    Model: encodeURIComponent(localStore.get('userAgent') ?? 'null'),
  })
  // Without any body the client would leave out the content type, which the backend wants on a GET as well.
  config.data ??= null
  return config
}

const businessMessages: Record<string, string> = {
  1001: loginExpired,
  1002: '权限不足，请检查您的权限',
  1003: '参数错误，请检查输入信息',
  1004: '数据不存在',
  1005: '操作失败，请重试',
}

function businessCodeInterceptor(response: AxiosResponse<ApiReply>): AxiosResponse<ApiReply> {
  const reply: ApiReply = response.data !== null && typeof response.data === 'object' ? response.data : {}
  const code = String(reply.code)
  if (code !== '200' && code !== '401') {
    const message = businessMessages[code] ?? (reply.msg || '请求失败，请稍后重试')
    if (!response.config.skipBizToast) showFailure(message)
    if (code === '1001') void openLogin()
    throw new BizError(message, reply, response.data)
  }
  if (String(reply.errCode) === '2') {
    showFailure(loginExpired)
    void openLogin()
    throw new BizError('登录已过期', reply, response.data)
  }
  return response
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
  if (error instanceof OfflineError) return error.message
  if (!isAxiosError(error) || (!error.response && !error.request)) return '请求配置错误，请检查网络设置'
  if (error.response) {
    const { status, data } = error.response as AxiosResponse<{ message?: string } | undefined>
    return (
      statusMessages[status] ??
      (data?.message || (status === 400 ? '请求参数错误，请检查输入信息' : `请求失败 (${status})`))
    )
  }
  if (!navigator.onLine) return '网络不可用，请检查网络连接'
  const timedOut = error.code === AxiosError.ECONNABORTED || error.code === AxiosError.ETIMEDOUT
  return timedOut ? '请求超时，请检查网络连接' : '服务器无响应，请稍后重试'
}

/** Whether the backend may have done what it was asked to, though no answer came or only a broken one. */
export const mayHaveArrived = (error: unknown): boolean => isAxiosError(error) && (error.response?.status ?? 500) >= 500

function httpErrorInterceptor(error: unknown): Promise<never> {
  // Whoever cancelled a request has no further use for it: neither a message nor an answer.
  if (isCancel(error)) return new Promise(() => {})
  showFailure(failureMessage(error))
  if (isAxiosError(error) && error.response?.status === 401) void openLogin()
  return Promise.reject(error)
}

function showFailure(message: string): void {
  ToastError(message, 1500, 'toast-width')
}

/** Opens the login screen with the way back to the screen that is shown, or is just about to be. */
async function openLogin(): Promise<void> {
  await router.isReady().catch(() => {})
  const { path, fullPath } = router.currentRoute.value
  if (path !== '/login') await $routPush({ path: '/login', query: { redirect: fullPath } })
}

httpClient.interceptors.request.use(requestInterceptor)
httpClient.interceptors.response.use(businessCodeInterceptor, httpErrorInterceptor)

type QueryArgument<E> = QueryOf<E> extends undefined ? [query?: Record<never, never>] : {} extends QueryOf<E> ? [query?: QueryOf<E>] : [query: QueryOf<E>]

export interface GetOptions {
  skipBizToast?: boolean
  /** cancels the request: its promise then never settles */
  signal?: AbortSignal
}

/** Resolves to the reply body. Ask `isSuccess` before its `data` is used. */
export async function $get<Path extends GetPath>(
  path: Path,
  ...[params, options]: [...QueryArgument<Spec<'GET', Path>>, options?: GetOptions]
): Promise<Reply<DataOf<Spec<'GET', Path>>>> {
  const response = await httpClient.get(path, { params, ...options })
  return response.data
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

/** Resolves to the whole response: its `data` is the reply body. */
export async function $post<Path extends PostPath>(
  path: Path,
  ...[body, params]: PostArguments<Spec<'POST', Path>>
): Promise<PostResponse<DataOf<Spec<'POST', Path>>>> {
  return (await httpClient.post(path, body ?? {}, { params })) as PostResponse<DataOf<Spec<'POST', Path>>>
}
