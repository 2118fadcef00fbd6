/*
 * Exercises the HTTP client in a real browser against a backend whose next answer can be made to
 * fail, be lost or be held. The toast is replaced by a mock, so messages are read from its calls,
 * and two empty screens suffice to see whether the user is led to the log-in. Each test starts
 * signed in on '/remindMeds?time=1'; most then provoke a fault and check the error, the toasts and
 * the current route together.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { Fault } from '../../../sandbox/backend/faults.ts'
import { expireLogin, failNext, holdNext, signInVisitor } from '../../../tests/setup/account.ts'
import { $get, $post, $read, BizError, mayHaveArrived, postUnseen, streamHeaders } from './http.ts'
import { installRoutes, router } from '../navigation/router.ts'
import { localStore, sessionFlags } from '../state/storage.ts'
import * as toast from '../toast/toast.ts'

// Vitest hoists this above the imports, so `http.ts` gets the mock as well. The other exports of
// the module stay real.
vi.mock(import('../toast/toast.ts'), async (original) => ({ ...(await original()), ToastError: vi.fn() }))
const toasts = () => vi.mocked(toast.ToastError).mock.calls.map(([message]) => message)

beforeAll(() => {
  const component = { template: '<p />' }
  installRoutes(['/remindMeds', '/login'].map((path) => ({ path, component })))
})
beforeEach(async () => {
  vi.clearAllMocks()
  await signInVisitor()
  // The query is there to show that the way back after a log-in keeps the full address, not just
  // the path.
  await router.push('/remindMeds?time=1')
})

const expired = '登录已过期，请重新登录'
// Codes come as numbers and as strings, and both must work. For 1003 the client's own text wins
// over the backend's `msg`, whereas for code 500 and status 400 the `msg` wins where there is one.
// An expired login shows itself in three ways: code 1001, `errCode` 2 beside a code 200, and
// status 401.
test.each<[fault: Omit<Fault, 'path'>, message: string, opensLogin?: boolean]>([
  [{ code: 1001 }, expired, true],
  [{ code: '1002' }, '权限不足，请检查您的权限'],
  [{ code: '1003', msg: 'x' }, '参数错误，请检查输入信息'],
  [{ code: 1004 }, '数据不存在'],
  [{ code: 1005 }, '操作失败，请重试'],
  [{ code: 500 }, '请求失败，请稍后重试'],
  [{ code: 500, msg: '药箱已满' }, '药箱已满'],
  [{ code: 200, errCode: 2 }, expired, true],
  [{ status: 400, msg: 'm' }, 'm'],
  [{ status: 400 }, '请求参数错误，请检查输入信息'],
  [{ status: 401 }, expired, true],
  [{ status: 403 }, '权限不足，无法访问该资源'],
  [{ status: 404 }, '请求的资源不存在'],
  [{ status: 408, times: 9 }, '请求超时，请检查网络连接'],
  [{ status: 418 }, '请求失败 (418)'],
  [{ status: 500 }, '服务器内部错误，请稍后重试'],
  [{ status: 502 }, '网关错误，请稍后重试'],
  [{ status: 503 }, '服务暂时不可用，请稍后重试'],
  [{ status: 504 }, '网关超时，请稍后重试'],
  [{ lost: true }, '服务器无响应，请稍后重试'],
])('%o is told as "%s"', async (fault, message, opensLogin = false) => {
  await failNext('/remind/getCurrentUserT', fault)
  await expect($get('/remind/getCurrentUserT')).rejects.toThrow()
  // Comparing the whole list also proves that a failure is told just once.
  expect(toasts()).toEqual([message])
  const login = { path: '/login', query: { redirect: '/remindMeds?time=1' } }
  // The log-in may open only after the request has been rejected, hence the waiting.
  await vi.waitFor(() => expect(router.currentRoute.value).toMatchObject(opensLogin ? login : { path: '/remindMeds' }))
})

test('a refusal carries what the backend said, and can be left to the caller', async () => {
  await failNext('/remind/getCurrentUserT', { code: '1003', msg: 'x' })
  // Turning the rejection into a value lets the fields of the error be examined. `skipBizToast`
  // silences the toast, but the error is still thrown.
  const error = await $get('/remind/getCurrentUserT', {}, { skipBizToast: true }).catch((error: unknown) => error)
  expect(error).toBeInstanceOf(BizError)
  // `message` is what a user would be told, while `bizMsg` keeps the backend's own words for the
  // caller.
  expect(error).toMatchObject({
    message: '参数错误，请检查输入信息',
    bizCode: '1003',
    bizMsg: 'x',
    bizData: { code: '1003' },
  })
  expect(toasts()).toEqual([])
})

test.each(['a plain text', 'null', ''])('an answer that is no reply ("%s") counts as a failure', async (body) => {
  // The request still reaches the backend and is answered; only the body that the client reads is
  // exchanged.
  const text = vi.spyOn(Response.prototype, 'text').mockResolvedValue(body)
  const error = await $get('/remind/getCurrentUserT').catch((error: unknown) => error)
  // Must be undone before the second half, which needs a real body to carry code 1005.
  text.mockRestore()
  expect(toasts()).toEqual(['请求失败，请稍后重试'])
  // The backend may have done what it was asked to: only its own code says no.
  expect(mayHaveArrived(error)).toBe(true)
  await failNext('/remind/getCurrentUserT', { code: 1005 })
  expect(mayHaveArrived(await $get('/remind/getCurrentUserT').catch((error: unknown) => error))).toBe(false)
})

test('whatever was typed arrives in the query as it is; what is missing is left out', async () => {
  const sent = vi.spyOn(window, 'fetch')
  // How the backend judges this number doesn't matter here, only the address that was requested.
  await $post('/user/getBindCode', {}, { phone: '1&code=2 +#%' }).catch(() => {})
  await $get('/remind/getRemindList1', { clockDate: undefined })
  const [first, second] = sent.mock.calls.map(([request]) => new URL((request as Request).url))
  // Unescaped, '&code=2' would become a parameter of its own, '+' would be read as a space and '#'
  // would end the query.
  expect([...first!.searchParams]).toEqual([['phone', '1&code=2 +#%']])
  expect(second!.search).toBe('')
  sent.mockRestore()
})

test('a 401 in the body reaches the caller without a word', async () => {
  await expireLogin()
  // Unlike status 401 in the table above, this code resolves as a normal reply, so callers have to
  // look at `code` themselves.
  expect(await $get('/remind/getCurrentUserT')).toMatchObject({ code: '401' })
  expect(toasts()).toEqual([])
})

test('an expired login is not asked for again while the login screen is shown', async () => {
  await router.push('/login?redirect=/my')
  await failNext('/remind/getCurrentUserT', { code: 1001 })
  await expect($get('/remind/getCurrentUserT')).rejects.toThrow()
  // Something that must not happen can't be waited for, so a wrong navigation gets 50 ms to show
  // itself.
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(router.currentRoute.value.fullPath).toBe('/login?redirect=/my')
  expect(sessionFlags.get('stopRouter')).toBeNull()
})

test('a second try does not wait for the answer to the first', async () => {
  const release = await holdNext('/remind/getCurrentUserT')
  const first = $get('/remind/getCurrentUserT')
  // Gives the first request time to reach the backend and take the hold; otherwise the second
  // might be the one held.
  await new Promise((resolve) => setTimeout(resolve, 50))
  // Were the second call tied to the first, it would hang here until the test's limit of 5000 ms,
  // because the release comes only afterwards.
  expect(await $get('/remind/getCurrentUserT')).toMatchObject({ code: '200' })
  await release()
  await first
}, 5000)

test('nothing leaves an offline phone', async () => {
  const sent = vi.spyOn(window, 'fetch')
  // `onLine` is a getter, so it's the getter that has to be mocked.
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  await expect($get('/remind/getCurrentUserT')).rejects.toThrow('网络不可用，请检查你的网络设置')
  online.mockRestore()
  expect(sent).not.toHaveBeenCalled()
  sent.mockRestore()
  expect(toasts()).toEqual(['网络不可用，请检查你的网络设置'])
})

test('a request that takes too long is told, a cancelled one is forgotten', async () => {
  const release = await holdNext('/remind/getCurrentUserT')
  // The real timer is kept before the spy takes its place, because the replacement calls it.
  const { setTimeout } = window
  // Shortens every delay to 50 ms, so the time limit strikes soon; the delay that was asked for is
  // checked separately.
  const limit = vi.spyOn(window, 'setTimeout').mockImplementation(((run: () => void) => setTimeout(run, 50)) as never)
  await expect($get('/remind/getCurrentUserT')).rejects.toThrow()
  expect(limit).toHaveBeenCalledWith(expect.anything(), 30_000)
  limit.mockRestore()
  await release()
  expect(toasts()).toEqual(['请求超时，请检查网络连接'])

  const settled = vi.fn()
  const abort = new AbortController()
  // The same function stands for success and failure, so its silence shows that a cancelled
  // request leaves its promise pending.
  $get('/remind/getCurrentUserT', {}, { signal: abort.signal }).then(settled, settled)
  abort.abort()
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(settled).not.toHaveBeenCalled()
  // The one toast is still that of the timeout above.
  expect(toasts()).toHaveLength(1)
})

// A stored token that is the text 'undefined' counts as none, so the fallback from the settings is
// sent. A missing `userAgent` becomes the text 'null', and a present one is percent-encoded, since
// a header can't carry Chinese characters.
test.each([
  { token: 'undefined', userAgent: undefined, Token: '00000000-0000-4000-8000-000000000000', Model: 'null' },
  { token: 'abc', userAgent: '{"brand":"华为"}', Token: 'abc', Model: '%7B%22brand%22%3A%22%E5%8D%8E%E4%B8%BA%22%7D' },
])('headers with the token $token', async ({ token, userAgent, ...headers }) => {
  localStore.set('token', token)
  if (userAgent) localStore.set('userAgent', userAgent)
  const sent = vi.spyOn(window, 'fetch')
  await $get('/user/getVersionList')
  await $post('/user/addRecord', { recordType: 3, recordName: '测试' })
  for (const [request] of sent.mock.calls) {
    const sentHeaders = (request as Request).headers
    // The full list is compared, so an additional header would fail the test too.
    expect([...sentHeaders].sort()).toEqual([
      ['content-type', 'application/json'],
      ['model', headers.Model],
      ['token', headers.Token],
    ])
  }
  sent.mockRestore()
})

test('what nobody has asked for fails in silence, and leads nobody to the log-in', async () => {
  // The first three of these lead to the log-in when they meet an ordinary `$get`.
  for (const fault of [{ code: 1001 }, { code: 200, errCode: 2 }, { status: 401 }, { status: 500 }, { lost: true }]) {
    await failNext('/user/addRecord', fault)
    expect(await postUnseen('/user/addRecord', { recordType: 3, recordName: '测试' })).toBeUndefined()
  }
  expect(toasts()).toEqual([])
  expect(router.currentRoute.value.path).toBe('/remindMeds')
})

test('a stream carries the login, and no other token in its place', () => {
  // Here the text 'undefined' leaves `Token` out altogether, where ordinary requests send the
  // fallback.
  localStore.set('token', 'undefined')
  localStore.set('userAgent', '华为')
  const headers = { 'Content-Type': 'application/json', Accept: 'text/event-stream', Model: '%E5%8D%8E%E4%B8%BA' }
  expect(streamHeaders()).toEqual(headers)
  localStore.set('token', 'abc')
  expect(streamHeaders()).toEqual({ ...headers, Token: 'abc' })
})

test('a reading gives its data, or undefined after a failure of any kind', async () => {
  expect(await $read('/remind/getCurrentUserT')).toMatchObject({ accountSource: 3 })
  for (const fault of [{ code: 1005 }, { status: 500 }, { lost: true }]) {
    await failNext('/remind/getCurrentUserT', fault)
    expect(await $read('/remind/getCurrentUserT')).toBeUndefined()
  }
  // An expired login comes as a reply with code 401 instead of an error, and `$read` must turn
  // that into undefined as well.
  await expireLogin()
  expect(await $read('/remind/getCurrentUserT')).toBeUndefined()
})
