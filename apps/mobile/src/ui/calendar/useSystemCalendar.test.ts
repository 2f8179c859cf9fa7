import { expect, it, vi } from 'vitest'
import { openTestScreen } from '../../platform/testScreen'
import { useSystemCalendar } from './useSystemCalendar'

const system = vi.hoisted(() => ({ open: vi.fn(), dismiss: vi.fn(async () => true) }))
vi.mock('@react-native-community/datetimepicker', () => ({ DateTimePickerAndroid: system }))

it('stays open as it is while the page behind it is drawn anew, and tells the page of then', async () => {
  const told: string[] = []
  let drawings = 0
  const { redraw, until, close } = openTestScreen(() => {
    const drawing = ++drawings
    useSystemCalendar({
      value: new Date(2026, 0, drawing),
      onDismiss: () => told.push(`closed ${drawing}`),
      onConfirm: (day) => told.push(`${day.getDate()} ${drawing}`),
    })
    return drawing
  })
  await vi.waitFor(() => expect(system.open).toHaveBeenCalled())
  redraw()
  await until((drawing) => drawing === 2)
  expect(system.open).toHaveBeenCalledOnce()
  system.open.mock.lastCall?.[0].onValueChange(undefined, new Date(2026, 0, 17, 9))
  expect(told).toEqual(['closed 2', '17 2'])
  close()
  await vi.waitFor(() => expect(system.dismiss).toHaveBeenCalledOnce())
})
