/*
 * Checks how named colours and sizes are found, refused or made up, and how picker sessions are
 * answered. The tests work on the real attribute store and offline flag, which are shared by the
 * module and therefore set anew before each creation or picker test.
 */
import { DEFAULT_SPEC_AXIS_LABELS } from '@corvane/shared/records'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { setCachedIsOffline } from '../../../services/offline/offlineFlag'
import { useAttributeStore } from '../stores/attributeStore'
import { createAttribute, prepareAttributes } from './creation'
import { getAttributePickerSession, pickAttributes, resolveAttributePicker } from './pickerSession'
import { isTemporaryAttributeId } from './temporary'

/**
 * Without any permission, the clerk can use what exists but create nothing.
 */
const clerk = { scope: 'sales', permissions: [], labels: DEFAULT_SPEC_AXIS_LABELS }
const owner = { ...clerk, permissions: ['*'] }
const colors = () => useAttributeStore.getState().globalColors

beforeEach(() => {
  setCachedIsOffline(false)
  // Merged into the store, so just these two lists are replaced.
  useAttributeStore.setState({ globalColors: [{ id: 'red', name: '大_红' }], globalSizes: [] })
})

describe('a colour named on a line', () => {
  it('is the one that the shop has, whoever names it and also offline', async () => {
    setCachedIsOffline(true)
    // Spaces around the name and the doubled "_" must not hide the stored 大_红. The test expects
    // the very same object, not a copy.
    const red = { type: 'color', name: ' 大__红 ' } as const
    expect(await createAttribute(clerk, red)).toBe(colors()[0])
    const { values, commit } = await prepareAttributes(clerk, [red])
    commit()
    expect([values, colors().length]).toEqual([[colors()[0]], 1])
  })

  // Each row stops at another check: the permission, the reserved name, the connection. The store
  // must still hold one colour afterwards.
  it.each([
    [clerk, '酒红', false, '无权限操作：新建颜色「酒红」需要'],
    [owner, ' 均色 ', false, '不允许创建系统预留的「均色」'],
    [owner, '酒红', true, '当前处于离线状态'],
  ])('is refused with its reason: %o %s, offline %s', async (creator, name, isOffline, reason) => {
    setCachedIsOffline(isOffline)
    await expect(createAttribute(creator, { type: 'color', name })).rejects.toThrow(reason)
    expect(colors()).toHaveLength(1)
  })

  it('is made up once for several requests, when these are committed', async () => {
    const wine = { type: 'color', name: '酒红' } as const
    // The name that is refused for a colour above is accepted for a size.
    const size = { type: 'size', name: '均色' } as const
    const { values, commit } = await prepareAttributes(owner, [wine, wine, size])
    expect(values[0]).toBe(values[1])
    expect(colors()).toHaveLength(1)
    commit()
    // A second commit must not add the same values again.
    commit()
    expect(colors().map(({ name }) => name)).toEqual(['大_红', '酒红'])
    expect(values.map(({ id }) => isTemporaryAttributeId(id))).toEqual([true, true, true])
    // The clerk now gets 酒红 without the permission, because an existing value is found before
    // rights are checked.
    expect(await createAttribute(clerk, wine)).toEqual(colors()[1])
  })
})

it('answers every choice, also one that another has replaced', async () => {
  const navigate = vi.fn()
  const options = { type: 'color', selected: [{ id: 'red', name: '红' }], lockedIds: [] } as const
  const first = pickAttributes({ navigate }, options)
  const second = pickAttributes({ navigate }, { ...options, type: 'size' })
  // Opening the second picker answers the first with null, so its caller doesn't wait for ever.
  expect(await first).toBeNull()
  const session = getAttributePickerSession()
  expect(navigate).toHaveBeenLastCalledWith('AttributePicker', { sessionId: session?.id })
  resolveAttributePicker([{ id: 'S', name: 'S' }])
  // Comes too late: the first answer stands, and the session can still be read after it.
  resolveAttributePicker(null)
  expect(await second).toEqual([{ id: 'S', name: 'S' }])
  expect(getAttributePickerSession()).toBe(session)
})
