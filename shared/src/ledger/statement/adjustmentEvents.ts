/** Statement items of account changes that no document and no money brought about. */

import { inPartnerTerms, type PartnerType } from '../balances/moneyFlows'
import { OPENING_BALANCE_ADJUSTMENT } from '../balances/openingBalance'
import { toDebtSnapshotNumber } from '../rowValues'
import { accountImpact } from './impacts'
import { buildStatementItem, getStatementTitle, type PartnerStatementItem } from './item'
import { yuanText } from './settlementState'
import { type FlowRow, readReferences, resolveFlowEventDate } from './storedRows'

/** A customer's flow raises the debt when it is positive, a supplier's when it is negative. */
export function buildArAdjustmentStatement(
  flow: FlowRow,
  partnerType: PartnerType,
): PartnerStatementItem {
  // The sign is kept for choosing the direction and the words; an amount that can't be read counts
  // as 0.
  const signed = toDebtSnapshotNumber(flow.amount)
  const texts = adjustmentTexts(flow, partnerType, signed)
  // The size and the direction go in separately, because the same sign means opposite things for a
  // customer and a supplier.
  const impact = accountImpact(Math.abs(signed), texts.raisesDebt ? 'increase' : 'decrease')
  const references = readReferences(flow)
  // The order of the properties matters: `remark` comes after the spread references and overrides
  // theirs. A correction whose remark merely repeats the description shows none.
  return buildStatementItem({
    id: `ar:${flow.id}`,
    eventType: 'balance_adjustment',
    eventKind: 'business',
    eventDate: resolveFlowEventDate(flow),
    partnerType,
    eventNo: texts.eventNo,
    title: texts.title,
    badgeLabel: texts.badge,
    description: texts.description,
    settlementStatus: texts.isOpening || texts.raisesDebt ? 'unsettled' : 'settled',
    accountImpact: { ...impact, label: texts.accountLabel ?? impact.label },
    ...references,
    remark: texts.isCorrection && flow.remark === texts.description ? undefined : references.remark,
    searchParts: [
      texts.eventNo,
      flow.referenceNo,
      flow.remark,
      texts.isOpening ? texts.title : '余额调整',
      partnerType === 'customer' ? '应收' : '应付',
    ],
  })
}

interface AdjustmentTexts {
  readonly isOpening?: boolean
  readonly isCorrection?: boolean
  readonly raisesDebt: boolean
  readonly eventNo: string
  readonly title: string
  readonly badge: string
  readonly description: string
  readonly accountLabel?: string
}

/**
 * Sorts the flow into one of three cases, and the first match wins. A correction of the opening
 * balance is tested first, since its remark may also contain the word that marks an opening
 * balance.
 */
function adjustmentTexts(flow: FlowRow, partnerType: PartnerType, signed: number): AdjustmentTexts {
  // A change of 0 counts as raising the debt. For a supplier the sign is turned round, so -50
  // raises what is owed.
  const raisesDebt = inPartnerTerms(partnerType, signed) >= 0
  if (flow.referenceType === OPENING_BALANCE_ADJUSTMENT) {
    const title = '期初调整'
    return { isCorrection: true, raisesDebt, eventNo: '', title, badge: '调整', description: title }
  }
  // An opening balance in the partner's favour gets its own account label: a supplier's flow of 50
  // is titled 期初预付 and labelled 预付. It still counts as unsettled, whichever way it points.
  if (flow.referenceNo === 'OPEN' || flow.remark?.includes('期初')) {
    const words = OPENING_WORDS[partnerType]
    return {
      isOpening: true,
      raisesDebt,
      eventNo: '',
      title: raisesDebt ? '期初欠款' : `期初${words.prepaid}`,
      badge: '期初',
      description: `${raisesDebt ? words.owed : words.prepaid} ${yuanText(signed)}`,
      ...(raisesDebt ? {} : { accountLabel: words.prepaid }),
    }
  }
  // An empty reference number falls back to the flow's id, whereas an empty remark is kept as the
  // description and only a missing one is replaced.
  const eventNo = flow.referenceNo || flow.id
  return {
    raisesDebt,
    eventNo,
    title: getStatementTitle('balance_adjustment', eventNo),
    badge: '调整',
    description: flow.remark ?? '余额调整',
  }
}

const OPENING_WORDS: Readonly<Record<PartnerType, { owed: string; prepaid: string }>> = {
  customer: { owed: '待收', prepaid: '预收' },
  supplier: { owed: '待付', prepaid: '预付' },
}
