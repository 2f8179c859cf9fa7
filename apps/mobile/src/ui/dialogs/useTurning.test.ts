import { expect, it, vi } from 'vitest'
import { openTestScreen } from '../../platform/testScreen'
import { touches } from '../taps/touches'
import { useTurning } from './useTurning'

it('picks where the wheel stands when it comes to rest, or when the next touch comes before', async () => {
  const picked: number[] = []
  const { until } = openTestScreen(() => useTurning((day) => picked.push(day)))
  const wheel = await until(() => true)
  const passTo = (value: number) => wheel.pass({ item: { value } })
  passTo(1)
  wheel.settle()
  expect(picked).toEqual([])

  wheel.touch()
  passTo(28)
  passTo(29)
  await vi.waitFor(() => {
    touches.tell()
    expect(picked).toEqual([29])
  })
  passTo(30)
  wheel.settle()
  touches.tell()
  expect(picked).toEqual([29, 30])
})
