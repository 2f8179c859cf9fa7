/** Who is meant by a name or number that was said aloud. */

import { matchesTextContains, normalizeTextContainsQuery } from '../../catalog/codes/textSearch'
import { canonicalPhoneNumber } from '../../records/people/phoneNumber'
import { pinyinSyllables } from '../text/pinyin'

interface NamedPartner {
  readonly name: string
  readonly phone: string
}

/**
 * A single hit is booked without a question, so nothing looser counts than a name that is the same, holds what was
 * said, or sounds the same from beginning to end.
 */
export function findSpokenPartners<Partner extends NamedPartner>(
  partners: readonly Partner[],
  keyword: string,
): readonly Partner[] {
  const wanted = normalizeTextContainsQuery(keyword)
  if (wanted === '') return []
  const sound = soundOf(keyword)
  const ways: readonly ((partner: Partner) => boolean)[] = /^\d+$/.test(wanted)
    ? [({ phone }) => canonicalPhoneNumber(phone).includes(wanted)]
    : [
        ({ name }) => normalizeTextContainsQuery(name) === wanted,
        ({ name }) => matchesTextContains(name, wanted),
        ({ name }) => sound !== '' && soundOf(name) === sound,
      ]
  return ways.map((isMeant) => partners.filter(isMeant)).find((hits) => hits.length > 0) ?? []
}

function soundOf(name: string): string {
  return pinyinSyllables(name).join(' ').trim()
}
