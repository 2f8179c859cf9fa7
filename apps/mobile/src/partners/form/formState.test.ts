/*
 * Checks the rules of formState without rendering a form. States are built by running actions
 * through the real reducer, and the results go on to the functions that prepare, check and compare
 * the fields for saving. The opening balance is tested in both directions: from a signed number
 * into two texts, and back.
 */
import { expect, test, vi } from 'vitest'
import { showAlert } from '../../platform/alert'
import {
  buildPartnerInitialValues,
  checkPartnerFields,
  initialPartnerFormState,
  listChanges,
  type PartnerFormAction,
  partnerFormReducer,
  readPartnerFields,
  resolveOpeningBalanceForSubmit,
} from './formState'

// The alert is replaced because it belongs to the platform; Vitest lifts this call above the
// imports, so formState gets the mock too.
vi.mock('../../platform/alert', () => ({ showAlert: vi.fn(() => Promise.resolve(null)) }))

const start = (tags: readonly string[]) =>
  initialPartnerFormState(
    buildPartnerInitialValues({ partnerType: 'customer', start: { initialTags: tags } }),
  )

/**
 * Folds the actions over the starting state in the order given, as useReducer would do one
 * dispatch after another.
 */
const perform = (tags: readonly string[], ...actions: readonly PartnerFormAction[]) =>
  actions.reduce(partnerFormReducer, start(tags))

test('a tag that is typed again is not added twice, and counts also when nobody pressed the button', () => {
  const typed = { type: 'SetField', field: 'newTagInput', value: ' VIP ' } as const
  // ' VIP ' is trimmed to 'VIP', which is there already: the list stays as it was and the input is
  // emptied all the same.
  const again = perform(['VIP'], typed, { type: 'AddNewTag' })
  expect(again.values).toMatchObject({ tags: ['VIP'], newTagInput: '' })
  // No AddNewTag here: the text is still in the input, and reading the fields for saving appends
  // it.
  expect(readPartnerFields(perform(['批发'], typed).values).tags).toEqual(['批发', 'VIP'])
  expect(perform(['VIP', '批发'], { type: 'ToggleTag', tag: 'VIP' }).values.tags).toEqual(['批发'])
})

test('a field that is corrected has no error any more', () => {
  const fault = { type: 'SetError', field: 'phone', message: '!' } as const
  const fixed = perform([], fault, { type: 'SetField', field: 'phone', value: '139 1111 2222' })
  expect(fixed.errors).toEqual({})
})

test('one number is stored in one form, however it is typed', () => {
  const store = (phone: string) =>
    readPartnerFields(perform([], { type: 'SetField', field: 'phone', value: phone }).values).phone
  const spellings = [
    '138 0000 1004',
    '+86 138 0000 1004',
    '0086138-0000-1004',
    '１３８００００１００４',
  ]
  // A set of one proves that the four spellings, full-width digits included, end in the same
  // number.
  expect(new Set(spellings.map(store))).toEqual(new Set(['13800001004']))
  // The hyphen of a fixed line stays and the space goes; a country code other than +86 is kept.
  expect(['0571-8888 666', '+852 9123 4567'].map(store)).toEqual(['0571-8888666', '+85291234567'])
})

test('a customer has a phone, a supplier may have none, and what was not touched is not judged', () => {
  const messages = (...check: Parameters<typeof checkPartnerFields>) =>
    checkPartnerFields(...check).map(({ message }) => message)
  for (const phone of ['0571-8888666', '+85291234567']) {
    expect(messages('customer', { name: '李', phone })).toEqual([])
  }
  // The check expects a number in its stored form, so a space is a fault here. In the form
  // readPartnerFields has removed it before.
  expect(messages('customer', { name: '李', phone: '0571-8888 666' })).toEqual([
    '请输入正确的电话号码',
  ])
  expect(messages('customer', { name: '', phone: '' })).toEqual(['名称不能为空', '手机号必填'])
  expect(messages('supplier', { name: '王记', phone: '' })).toEqual([])
  // 501 characters are one too many. The absent name and phone are not reported, because only the
  // remark is among the changes.
  expect(messages('customer', { remark: '长'.repeat(501) })).toEqual(['备注长度不能超过500'])
  expect(messages('customer', { remark: '周五来' })).toEqual([])
})

test('an opening balance comes in on one side or the other, and not when a partner is edited', () => {
  const opened = (initialOpeningReceivable: number) =>
    buildPartnerInitialValues({ partnerType: 'customer', start: { initialOpeningReceivable } })
  // A receivable below 0 means the shop holds the customer's money: -80 becomes a prepayment of
  // '80', without the sign.
  expect(opened(-80)).toMatchObject({ openingDebt: '', openingPrepayment: '80' })
  expect(opened(120.5)).toMatchObject({ openingDebt: '120.5', openingPrepayment: '' })

  // Stored tags are JSON text; the 3 in it is not a string and is dropped.
  const existing = { name: '李', tags: '["VIP",3]' }
  const edited = buildPartnerInitialValues({ partnerType: 'customer', existing })
  expect(edited).toMatchObject({ name: '李', phone: '', tags: ['VIP'], openingDebt: '' })
  expect(buildPartnerInitialValues({ partnerType: 'supplier', existing }).tags).toEqual([])
  // The tags are a new array with the same content, which does not count as a change.
  expect(listChanges(edited, { ...edited, phone: '1', tags: ['VIP'] })).toEqual({ phone: '1' })
})

test('both sides at once are told to the user and stop the saving', () => {
  const onError = vi.fn()
  const resolve = (debt: string, prepayment: string) =>
    resolveOpeningBalanceForSubmit({ debt, prepayment, partnerType: 'customer', onError })
  // Two empty fields are a valid 0, not undefined; a prepayment alone comes back negative.
  expect([resolve('', ''), resolve('', '35.5')]).toEqual([0, -35.5])
  expect(onError).not.toHaveBeenCalled()
  expect(resolve('100', '20')).toBeUndefined()
  expect(onError).toHaveBeenCalledWith(expect.stringContaining('只能填一项'))
  expect(showAlert).toHaveBeenCalledWith(expect.objectContaining({ title: '请检查期初账款' }))
})
