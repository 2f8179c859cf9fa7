/*
 * Checks the form logic and the grid arithmetic as plain functions, without rendering anything.
 * Form states are made by folding a list of actions through the reducer from one shared empty
 * state, and pictures are plain strings because the reducer treats them as opaque values.
 */
import { expect, it } from 'vitest'
import { computeGridLayout, cutIntoRows } from './gridLayout'
import {
  buildPersistedDefaults,
  buildSubmitDraft,
  initialNewArrivalsFormState,
  isValid,
  type NewArrivalsFormAction,
  newArrivalsFormReducer,
  validationErrors,
} from './postForm'

/**
 * Sharing this between tests works because the reducer builds new objects and leaves its input
 * untouched.
 */
const empty = initialNewArrivalsFormState<string>()
const run = (...actions: readonly NewArrivalsFormAction<string>[]) =>
  actions.reduce(newArrivalsFormReducer<string>, empty)

it('keeps the first three pictures and the very same state when nothing changes', () => {
  const two = run({ type: 'addImages', files: ['a', 'b'] })
  const full = newArrivalsFormReducer(two, { type: 'addImages', files: ['c', 'd', 'e', 'f'] })
  expect(full.images).toEqual(['a', 'b', 'c'])
  expect(newArrivalsFormReducer(full, { type: 'removeImage', index: 1 }).images).toEqual(['a', 'c'])
  const open = run({ type: 'openModal', kind: 'category' })
  const idle: readonly (readonly [typeof full, NewArrivalsFormAction<string>])[] = [
    [full, { type: 'removeImage', index: 3 }],
    [full, { type: 'removeImage', index: -1 }],
    [full, { type: 'closeModal' }],
    [full, { type: 'setTitle', value: '' }],
    [open, { type: 'openModal', kind: 'category' }],
  ]
  // toBe compares references, so an equal copy would fail here. That pins down the reducer's
  // promise to hand back the same object for an idle action.
  for (const [state, action] of idle) expect(newArrivalsFormReducer(state, action)).toBe(state)
  const images = ['1', '2', '3', '4', '5']
  // Starts from a state with an open picker, so the expected result also shows that loading a post
  // closes it.
  const hydrated = newArrivalsFormReducer(open, {
    type: 'hydrateFromPost',
    payload: { title: '外套', images },
  })
  expect(hydrated).toEqual({ ...empty, title: '外套', images: ['1', '2', '3'] })
})

it('says what is missing, and sends what was typed without the blanks around it', () => {
  expect(
    validationErrors(run({ type: 'setTitle', value: '  ' })).map(({ message }) => message),
  ).toEqual(['请输入标题', '请至少上传1张图片', '请选择商贸城', '请选择商品类型'])
  // The blanks differ on purpose: the title loses them, a description of blanks alone becomes
  // undefined, and the address is trimmed for sending but kept as typed in the defaults.
  const post = run(
    { type: 'setTitle', value: ' 新款 ' },
    { type: 'setDescription', value: '  ' },
    { type: 'setShopAddress', value: ' 3楼 ' },
    { type: 'addImages', files: ['a'] },
    { type: 'selectMarketplace', name: '其他' },
    { type: 'selectCategory', name: '上衣' },
  )
  expect(isValid(post)).toBe(true)
  const sent = { title: '新款', marketplace: '其他', category: '上衣', images: ['a'] }
  expect(buildSubmitDraft(post, false)).toEqual({ ...sent, description: undefined })
  expect(buildSubmitDraft(post, true)).toMatchObject({ ...sent, shopAddress: '3楼' })
  expect(buildPersistedDefaults(post, true)).toEqual({
    marketplace: '其他',
    category: '上衣',
    shopAddress: ' 3楼 ',
  })
})

it('shows as many rows of three as the home has room for', () => {
  // (390 - 24 - 8 - 12) / 3 is 115.33, so a row is 155.33 high and 474 / 155.33 gives 3 whole
  // rows.
  const phone = computeGridLayout({ width: 390, height: 844 })
  expect([phone.cardWidth.toFixed(1), phone.visibleRows]).toEqual(['115.3', 3])
  // Only 130 points are left for rows of 145.33, which fits none, so the minimum of two applies.
  expect(computeGridLayout({ width: 360, height: 500 }).visibleRows).toBe(2)
  expect(cutIntoRows([1, 2, 3, 4])).toEqual([[1, 2, 3], [4]])
})
