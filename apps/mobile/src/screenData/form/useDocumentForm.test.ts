/*
 * Drives the form hook on a test screen and waits for what it shows after each change. The tests
 * cover three ways in which values change: by the user with cascades, by a handoff from another
 * screen, and by a reset. The last one follows errors from the first check to the reset.
 */
import { expect, it } from 'vitest'
import { openTestScreen } from '../../platform/testScreen'
import type { Cascades, FormCheck } from './documentForm'
import { useDocumentForm } from './useDocumentForm'

interface Fields {
  readonly customer: string
  readonly paid: number
  readonly method: string
  readonly remark: string
}

const EMPTY: Fields = { customer: '', paid: 0, method: 'cash', remark: '' }

async function openForm(config: {
  readonly onCascade?: Cascades<Fields>
  readonly validate?: (values: Fields) => FormCheck
}) {
  const screen = openTestScreen(() => useDocumentForm({ initial: () => EMPTY, ...config }))
  const form = await screen.until(() => true)
  // Waits until the dirty fields match, in the order in which they were first changed. Values must
  // match on each look, as a failed expectation throws.
  const shows = (values: Partial<Fields>, dirty: readonly string[]) =>
    screen.until((shown) => {
      expect(shown.values).toEqual({ ...EMPTY, ...values })
      return [...shown.dirty].join() === dirty.join()
    })
  return { ...form, screen, shows }
}

it('lets other fields follow what the user changes, once and after all of the change', async () => {
  const form = await openForm({
    onCascade: {
      // Reads `remark` from the form as it is after the whole patch, and the previous customer
      // from before it.
      customer: (next, previous, { remark }) => ({
        paid: 0,
        remark: `${previous}>${next}${remark}`,
      }),
      // Would show as a changed `method` if the `paid` set by the customer's cascade set off a
      // cascade of its own.
      paid: () => ({ method: 'never' }),
    },
  })
  // Equal to the present values, so these two neither mark a field nor run a cascade.
  form.setField('customer', '')
  form.setField('paid', 0)
  // The patch is applied first, so the cascade sees '!' and makes '' + '>' + '李' + '!'. `remark`
  // is dirty because the patch changed it.
  form.setMany({ customer: '李', remark: '!' })
  await form.shows({ customer: '李', remark: '>李!' }, ['customer', 'remark'])
  // Without marking, no cascade runs: the remark still names the customer before.
  form.setMany({ customer: '王' }, { markDirty: false })
  await form.shows({ customer: '王', remark: '>李!' }, ['customer', 'remark'])
})

it('takes values from another screen, without losing what was typed unless they replace it', async () => {
  const form = await openForm({ onCascade: { customer: () => ({ method: 'never' }) } })
  form.setField('remark', '急')
  const patch = { remark: '复制', customer: '李' }
  // `remark` was typed and stays; `customer` was untouched, so it is taken over without becoming
  // dirty.
  form.applyHandoff(patch, { mode: 'append' })
  await form.shows({ remark: '急', customer: '李' }, ['remark'])
  // Replacing clears the dirty fields first, so nothing holds the patch back.
  form.applyHandoff(patch, { mode: 'replace' })
  await form.shows(patch, [])
  form.reset()
  await form.shows({}, [])
})

it('shows errors from the first check on, one for each field, until it is reset', async () => {
  const form = await openForm({
    validate: ({ customer }) => {
      // The first element names the field, so both messages below belong to `customer` and the
      // earlier one wins. The issue with an empty path belongs to no field and is dropped.
      const path = ['customer', 'name']
      const issues = [
        { path, message: '请选择客户' },
        { path, message: '客户不存在' },
        { path: [], message: '' },
      ]
      return customer ? { ok: true } : { ok: false, issues }
    },
  })
  const errors = async () => (await form.screen.until(() => true)).errors
  form.setField('customer', '')
  // The form is invalid already, but errors aren't shown before a check has been asked for.
  expect(await errors()).toEqual({})
  expect(form.validateNow()).toBe(false)
  await form.screen.until((shown) => shown.errors.customer === '请选择客户')
  form.setField('customer', '李')
  expect(form.validateNow()).toBe(true)
  // No check is asked for this time; the change alone brings the error back.
  form.setField('customer', '')
  await form.screen.until((shown) => shown.errors.customer !== undefined)
  // The customer is empty again and so still invalid, but a reset also ends the following of
  // errors.
  form.reset()
  await form.screen.until((shown) => shown.errors.customer === undefined)
})
