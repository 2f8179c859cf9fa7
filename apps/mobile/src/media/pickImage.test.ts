import { expect, it, vi } from 'vitest'
import type { AlertChoice } from '../ui/alerts/presentCancellableAlertChoice'
import { promptPickProductImageUris } from './pickImage'
import { createImagePickSession } from './pickSession'

const phone = vi.hoisted(() => ({
  takeLeftover: vi.fn(async () => ['slip.jpg']).mockResolvedValue([]),
  captureImage: async () => ['new.jpg'],
}))
vi.mock('./imageService', () => ({ ImageService: phone }))

let answer = ''
vi.mock('../ui/alerts/presentCancellableAlertChoice', () => ({
  presentCancellableAlertChoice: async ({ actions }: AlertChoice<string>) =>
    actions.find(({ text }) => text === answer)?.value,
}))

it('offers the picture that was taken when the application ended, until another is chosen', async () => {
  const pick = (text: string) => {
    answer = text
    return promptPickProductImageUris(createImagePickSession())
  }
  phone.takeLeftover.mockResolvedValueOnce(['slip.jpg'])
  expect(await pick('取消')).toEqual([])
  expect(await pick('用刚才的图片')).toEqual(['slip.jpg'])
  expect(await pick('用刚才的图片')).toEqual([])

  phone.takeLeftover.mockResolvedValueOnce(['slip.jpg'])
  expect(await pick('拍照')).toEqual(['new.jpg'])
  expect(await pick('用刚才的图片')).toEqual([])
})
