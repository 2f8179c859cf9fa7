/** Stands in for the pinyin library until its dictionary is here: a tenth of the code, and no sign-in needs it. */

import type * as library from 'pinyin-pro'

export let pinyin: typeof library.pinyin = () => {
  throw new Error('Pinyin was asked for before its dictionary was here')
}

export function providePinyin(pinyinOfLibrary: typeof library.pinyin): void {
  pinyin = pinyinOfLibrary
}
