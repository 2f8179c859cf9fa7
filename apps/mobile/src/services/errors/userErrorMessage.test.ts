/*
 * Runs failures of many makes through the wording and compares the one sentence that the user
 * would read. Some rows fit more than one source of wording, so the table also fixes which source
 * wins.
 */
import { BusinessValidationError, unfitForSync } from '@corvane/shared/records'
import { expect, test } from 'vitest'
import { looksTechnical, normalizeUserErrorMessage } from './userErrorMessage'

/**
 * An Error counts as an answer of the server only with both status and sessionSideEffect. Without
 * them the row with 500 would show its own text, 库存不足.
 */
const answer = (status: number, message: string) =>
  Object.assign(new Error(message), { status, sessionSideEffect: 'none' })

// The goods called S3-upload would turn into the sentence about failed uploads if the keywords
// were tried before the error's own wording.
test.each([
  [
    'written for the user',
    Object.assign(new Error('x'), { userMessage: 'SKU A-1 已停用' }),
    'SKU A-1 已停用',
  ],
  [
    'a refusal that names goods, whatever they are called',
    new BusinessValidationError('「S3-upload」数量必须大于0'),
    '「S3-upload」数量必须大于0',
  ],
  [
    'a record that the server would refuse',
    unfitForSync('✖ 名称内容过长\n  → at name', '名称内容过长'),
    '名称内容过长',
  ],
  ['a failure of the server', answer(500, '库存不足'), '服务暂时不可用，请稍后重试'],
  ['a session that has ended', answer(401, 'jwt expired'), '登录已失效，请重新登录'],
  ['a refusal that the server words', answer(400, '库存不足'), '库存不足'],
  ['no network', new Error('Network request failed'), '网络不太稳定，请检查网络后重试'],
  ['no network in a browser', new TypeError('Failed to fetch'), '网络不太稳定，请检查网络后重试'],
  [
    'no room on the device',
    new Error('database or disk is full'),
    '存储空间不足，请删除一些不用的文件或应用后重试',
  ],
  ['English only', new Error('Unexpected end of input'), '请稍后重试'],
  ['an address within Chinese', '无法访问 10.0.0.8', '请稍后重试'],
  ['40 characters', '字'.repeat(40), '字'.repeat(40)],
  ['41 characters', '字'.repeat(41), '请稍后重试'],
  ['no right', { message: '缺少权限' }, '您没有执行此操作的权限'],
  ['nothing', undefined, '请稍后重试'],
  ['an object without a text', Object.create(null), '请稍后重试'],
])('the user reads one plain sentence: %s', (_, error, message) => {
  expect(normalizeUserErrorMessage(error)).toEqual({ title: '错误', message })
})

test('a text with Chinese in it is for people unless it carries an address or a code', () => {
  // The first text has Latin letters but Chinese beside them, the blank one has no letters, and
  // the third matches the HTTP pattern in spite of its Chinese.
  const texts = ['SKU 已停用', '   ', '请求失败 HTTP 500', 'Oops']
  expect(texts.map(looksTechnical)).toEqual([false, false, true, true])
})
