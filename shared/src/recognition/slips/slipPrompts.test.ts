/*
 * Ties the size hint in the prompt to the size dictionary, so that neither can change alone.
 */
import { expect, it } from 'vitest'
import { OCR_SIZE_TERMS } from './ocrDictionaries'
import {
  PURCHASE_OCR_QWEN_SIZE_RECOGNITION_HINT,
  PURCHASE_OCR_QWEN_SYSTEM_PROMPT,
} from './slipPrompts'

it('tells the model every size that the slip reader knows, a line for each size system', () => {
  // The first line is skipped and the next eleven are read, so another size system has to move
  // this bound.
  const systems = PURCHASE_OCR_QWEN_SIZE_RECOGNITION_HINT.split('\n').slice(1, 12)
  const told = systems.flatMap((line) => line.replace(/^- .+?：/, '').split('、'))
  expect(new Set(told)).toEqual(new Set(OCR_SIZE_TERMS))
  expect(PURCHASE_OCR_QWEN_SYSTEM_PROMPT).toContain(PURCHASE_OCR_QWEN_SIZE_RECOGNITION_HINT)
})
