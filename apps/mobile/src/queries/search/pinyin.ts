import { pinyinInitials, pinyinKey } from '@corvane/shared/recognition'

export const PinyinService = {
  /** What isn't Chinese stands in `full` as it is, in lower case, and not in `initials`. */
  generate(text: string): { readonly full: string; readonly initials: string } {
    return { full: pinyinKey(text), initials: pinyinInitials(text) }
  },
}
