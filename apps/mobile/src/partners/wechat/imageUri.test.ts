import { expect, it } from 'vitest'
import { isShareCancelled, readImageUri } from './imageUri'

it.each([
  ['content://photos/1', { kind: 'file', address: 'content://photos/1' }],
  ['https://a.example/b.png', { kind: 'web', fileName: '王姐etc-7.jpg' }],
  ['data:image/png;base64,aGk=\n', { kind: 'data', fileName: '王姐etc-7.png', base64: 'aGk=\n' }],
  ['data:image/jpeg;base64,aGk=', { fileName: '王姐etc-7.jpg' }],
])('shares %s without leaving its folder', (uri, source) => {
  expect(readImageUri(uri, '王姐/../etc', 7)).toMatchObject(source)
})

it('refuses data that is no base64, and names a picture without a name', () => {
  expect(() => readImageUri('data:image/png,hi')).toThrow('Invalid data URI')
  expect(readImageUri('https://a.example', '../', 7)).toMatchObject({
    fileName: 'share-image-7.jpg',
  })
})

it('tells a closed share sheet from a failure', () => {
  expect(isShareCancelled(new Error('User did not share'))).toBe(true)
  expect(isShareCancelled({ code: 'ECANCELLED' })).toBe(true)
  expect(isShareCancelled(new Error('No space left'))).toBe(false)
})
