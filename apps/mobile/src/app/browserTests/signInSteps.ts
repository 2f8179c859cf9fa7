/** For browser tests: how a user comes into the application. */

import { expect, type Page } from '@playwright/test'
import type { SignInAnswer } from '../../services/session/authApi'

export interface Account {
  readonly phone: string
  readonly password: string
}

/** Somebody who works with the business on another device, too. */
export interface Member extends Account {
  readonly user: SignInAnswer['user']
  /** Asks the server from there. */
  readonly ask: (method: 'POST' | 'PUT' | 'PATCH', path: string, data: object) => Promise<unknown>
}

const PASSWORD = 'abcdefg1'

let accounts = 0

export const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
export const field = (page: Page, label: string) => page.getByLabel(label, { exact: true })

/** Tests run side by side on one server. */
export function newPhone(): string {
  accounts += 1
  const number = `${process.pid % 100_000}${String(accounts).padStart(3, '0')}`
  return `139${number.padStart(8, '0')}`
}

/** Opens a business and waits at the home until its records are there. */
export async function register(page: Page): Promise<Account> {
  const account = { phone: newPhone(), password: PASSWORD }
  await button(page, '没有账号？注册新店').click()
  await field(page, '手机号').fill(account.phone)
  await field(page, '验证码').fill(await askForCode(page, account.phone))
  // Twice, as the impatient do: the code is good for one attempt.
  await field(page, '验证码').press('Enter')
  await page.keyboard.press('Enter')
  await field(page, '新密码').fill(account.password)
  await field(page, '再输入一次').fill(account.password)
  await button(page, '完成').click()
  await expectSynced(page)
  return account
}

export function openBusiness(page: Page): Promise<Member> {
  return joinBusiness(page, newPhone(), 'register')
}

/** A colleague with the owner's rights. */
export async function hire(page: Page, owner: Member): Promise<Member> {
  const phone = newPhone()
  await owner.ask('POST', 'system/staff', { phone, name: '小李', shopRoles: shopRolesOf(owner) })
  return joinBusiness(page, phone, 'login')
}

export function shopRolesOf({ user }: Member) {
  return user.shops.map(({ id, role }) => ({ shopId: id, roleId: role.id, isDefault: true }))
}

/** With a phone that nobody uses yet, or that a business has added to its staff. */
export async function joinBusiness(
  { request }: Page,
  phone: string,
  way: 'register' | 'login',
): Promise<Member> {
  const headers: Record<string, string> = {}
  const ask = async (method: string, path: string, data: object) => {
    const answer = await request.fetch(`/api/${path}`, { method, data, headers })
    expect(answer.ok(), await answer.text()).toBe(true)
    return (await answer.json()).data
  }
  await ask('POST', 'auth/sms/send', { phone, purpose: way })
  const code = await readCode({ request }, phone)
  const { token, user } = await ask('POST', `auth/sms/${way}`, { phone, code })
  headers.authorization = `Bearer ${token}`
  await ask('POST', 'auth/set-password', { password: PASSWORD })
  return { phone, password: PASSWORD, user, ask }
}

async function askForCode(page: Page, phone: string): Promise<string> {
  await button(page, '获取验证码').click()
  await expect(page.getByText(/^\d+s$/)).toBeVisible()
  return readCode(page, phone)
}

export async function readCode({ request }: Pick<Page, 'request'>, phone: string): Promise<string> {
  const outbox = await (await request.get('/sms-outbox')).text()
  return new RegExp(`${phone}</td><td><b>(\\d{4})`).exec(outbox)?.[1] ?? ''
}

/** From the home. */
export async function signOut(page: Page): Promise<void> {
  await button(page, '设置').click()
  await button(page, '退出登录').click()
  await page.getByRole('alertdialog').getByRole('button', { name: '退出登录' }).click()
  await expect(button(page, '登录')).toBeVisible()
}

export async function signIn(page: Page, account: Account): Promise<void> {
  await enterAccount(page, account)
  await pressSignIn(page)
}

/** Signs in and waits at the home until the records are there. */
export async function enterShop(page: Page, account: Account): Promise<void> {
  await signIn(page, account)
  await expectSynced(page)
}

export async function enterAccount(page: Page, { phone, password }: Account): Promise<void> {
  await field(page, '用户名').fill(phone)
  await field(page, '密码').fill(password)
}

export function pressSignIn(page: Page): Promise<void> {
  return field(page, '密码').press('Enter')
}

export function expectSynced(page: Page, timeout = 30_000): Promise<void> {
  return expect(syncButton(page, '数据已同步')).toBeVisible({ timeout })
}

/** Hears what others have sent, and sends what is here. "数据已同步" may stand there from before. */
export async function synchronise(page: Page): Promise<void> {
  await beginSynchronising(page)
  await expectSynced(page)
}

/** A press right after a run begins no other: so the button is pressed until the server is asked. */
export async function beginSynchronising(page: Page): Promise<void> {
  await expect(async () => {
    await expectSynced(page)
    const begun = page.waitForRequest(/sync\/pull/, { timeout: 1_000 })
    await Promise.all([begun, syncButton(page, '数据已同步').click()])
  }).toPass()
}

/** Of the home. It tells those who can't see its icon whether the devices agree. */
export function syncButton(page: Page, state: string) {
  return button(page, `云同步，${state}`)
}

/** Settings are there and nowhere else. */
export function expectHome(page: Page): Promise<void> {
  return expect(button(page, '设置')).toBeVisible()
}
