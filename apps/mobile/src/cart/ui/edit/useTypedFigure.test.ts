import { useState } from 'react'
import { expect, it } from 'vitest'
import { openTestScreen } from '../../../platform/testScreen'
import { useGlobalTransientToastStore } from '../../../services/toastStore'
import { resolveTypedQuantity } from './drafts'
import { useTypedFigure } from './useTypedFigure'

it('counts as it is typed, and is what it was before once the text is no figure', async () => {
  const screen = openTestScreen(() => {
    const [figure, setFigure] = useState(30)
    const field = useTypedFigure({
      editorKey: 'stock',
      figure,
      text: String(figure),
      read: (typed) => resolveTypedQuantity(typed, 0, 0),
      onChange: setFigure,
    })
    return { ...field, figure }
  })
  const type = async (text: string, figure: number) => {
    const { onChangeText } = await screen.until(() => true)
    onChangeText(text)
    return screen.until((field) => field.value === text && field.figure === figure)
  }
  await type('2', 2)
  await type('2.', 30)
  const { onBlur } = await type('2.5', 30)
  onBlur()
  await screen.until(({ value }) => value === '30')
  expect(useGlobalTransientToastStore.getState().message).toContain('“2.5”')
})
