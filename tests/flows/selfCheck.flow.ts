/*
 * Checks that the self-check finds local reminders the phone has lost and registers them again.
 * The reminder is stored through the api alone, so the record names two ids while the phone holds
 * neither. The check reports two missing, the repair registers them, and the record must then name
 * the phone's new ids. On one shell the permission is withdrawn in between, to see that a refused
 * repair changes nothing.
 */
import { expect, test } from 'vitest'
import type { Page } from 'playwright-core'
import type { ShellName } from '../../src/contract/native.ts'
import type { Remind } from '../../src/contract/remind.ts'
import { api } from '../setup/api.ts'
import { newLogin, openApp } from '../setup/openApp.ts'

/**
 * Joined with commas like localhostId in the record, so that the two can be compared directly.
 */
const remindersOf = (page: Page) => page.evaluate(() => window.sandboxPhone.reminders.map(({ id }) => id).join())

test.each<{ shell: ShellName; isRefused?: boolean }>([{ shell: 'IOS' }, { shell: 'HOM', isRefused: true }])(
  'on $shell a reminder that the phone has lost rings again',
  async ({ shell, isRefused }) => {
    const login = await newLogin({ registered: true })
    const token = login.token!
    const [{ id: takeUser }] = await api<[{ id: number }]>(token, '/remind/takeUserList')
    // The stored ids take the form that fits the shell: with a prefix on IOS, plain numbers on
    // HOM.
    const { id } = await api<Remind>(token, '/remind/addRemind', {
      medicineName: '华法林',
      takeTime: '08:00;20:00',
      dose: '1',
      unit: '片',
      takeUser,
      remindTime: '2025-01-06',
      remindWay: '3',
      localhostId: shell === 'IOS' ? 'IOS-1,IOS-2' : '1,2',
    })
    const storedIds = async () => (await api<Remind>(token, `/remind/findRemind?remindId=${id}`)).localhostId

    const page = await openApp({
      shell,
      path: '/reminderCheckup',
      stored: login,
      phone: { token, notifications: 'granted' },
    })
    await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
    await page.getByRole('button', { name: '开始检查' }).tap()
    await page.getByText('缺失 2 条').waitFor()
    if (isRefused) {
      // The user has taken the permission back since the check.
      await page.evaluate(() => window.sandboxPhone.set({ notifications: 'denied' }))
      await page.getByRole('button', { name: '一键修复' }).tap()
      await page.getByText('暂无应用通知权限，请先开启权限后再修复').waitFor()
      // The old ids must stay. Had the refused repair emptied or replaced them, the record would
      // no longer match what the check had found.
      expect(await storedIds()).toBe('1,2')
      await page.evaluate(() => window.sandboxPhone.set({ notifications: 'granted' }))
    }
    await page.getByRole('button', { name: '一键修复' }).tap()
    await page.getByRole('button', { name: '确认' }).tap()
    await page.getByText('应有 2 条本地提醒，已全部登记').waitFor()
    // Two doses a day make two reminders. The length is checked first, as two empty lists would
    // also be equal in the next line.
    expect((await remindersOf(page)).split(',')).toHaveLength(2)
    expect(await storedIds()).toBe(await remindersOf(page))

    await page.getByRole('button', { name: '复制检查结果' }).tap()
    await page.getByText('已复制，可粘贴发给客服').waitFor()
    expect(await page.evaluate(() => navigator.clipboard.readText())).toContain(
      '4. 本地提醒注册：正常（应有 2 条本地提醒',
    )
  },
)
