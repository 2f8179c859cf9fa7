/** Whoever reads Chinese names imports this first. */

import { pinyin } from 'pinyin-pro'
import { providePinyin } from './laterPinyin'

providePinyin(pinyin)
