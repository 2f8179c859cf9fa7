/** What a customer's return or exchange shows the agent and lets it do: two lists, of which one is shown. */

import type { ScreenAgentCollectionRef } from '@corvane/shared/ai'
import { RECEIVED_NAMES, screenAgentCollectionActivationRef } from '@corvane/shared/ai'
import { WALK_IN_DISPLAY_NAME } from '@corvane/shared/ledger'
import { getCartSceneItems } from '../../cart/ui/stores/cartStore'
import type { FoundPartner } from '../../queries/partners/search'
import { type CustomerToolPorts, registerCustomerTool } from '../tools/salesCustomer'
import type { HandlerAnswer, SnapshotBundle } from './bundle'
import { nameLine } from './lineFields'
import { buildListSnapshot, type ListScreenPorts } from './lists'
import { registerNumericInputField, registerTapButton } from './operables'
import { type PaymentControls, registerPaymentOperables } from './settlement'

/**
 * Taps and line targets are registered in this order, and the type of `active` is drawn from it.
 */
const COLLECTIONS = ['salesExchangeReturn', 'salesExchangeOut'] as const

export interface SalesReturnExchangePorts extends ListScreenPorts, CustomerToolPorts {
  readonly active: (typeof COLLECTIONS)[number]
  readonly activate: (collection: ScreenAgentCollectionRef) => void
  readonly customer: FoundPartner | null
  readonly customerLocked: boolean
  readonly onOpenCustomerPicker: () => void
  readonly settlement: ExchangeSettlement
}

/** Which way the money goes that is left between both lists; nobody says it of 差价十块. */
export type DifferenceSide = 'collected' | 'refunded' | 'either'

export interface ExchangeSettlement extends PaymentControls {
  /**
   * The side comes from the field that was filled, so `yuan` carries no sign: 10 into 退差价 arrives
   * as `('refunded', 10)`.
   */
  readonly settle: (side: DifferenceSide, yuan: number) => HandlerAnswer
  readonly letOff: number
  /** Whoever has to pay it. */
  readonly readDue: () => number
}

/**
 * Leaves the list itself to `buildListSnapshot` and adds what only this screen has: the switch
 * between both lists, the settlement, the customer. Values are read from `ports` as they stand at
 * the build, so a changed port shows only in a snapshot built anew.
 */
export function buildSalesReturnExchangeSnapshot(ports: SalesReturnExchangePorts): SnapshotBundle {
  const { active, customer, customerLocked, onOpenCustomerPicker } = ports
  return buildListSnapshot(ports, {
    screenId: 'salesReturnExchange',
    collections: COLLECTIONS,
    active,
    activate: ports.activate,
    prices: 'shown',
    remarkLabel: '备注',
    context: { customerId: customer?.id ?? null, customerLocked },
    registerControls(bundle) {
      // Both lists get a tap, the open one too; its value `true` tells which one that is.
      for (const collection of COLLECTIONS) {
        const { label, aliases } = NAMES[collection]
        const activate = () => ports.activate(collection)
        const ref = screenAgentCollectionActivationRef(collection)
        registerTapButton(bundle, ref, label, activate, { aliases, value: collection === active })
        // "不换了" leaves what she brought back: that is no whole document that goes.
        const others = collection === active ? [] : getCartSceneItems(collection)
        // With the return list open, this adds only the lines of `salesExchangeOut`; the open list
        // adds none here. Each line's own id serves as `lineRef` and as `itemId`.
        for (const { id, productCode } of others)
          bundle.lineTargets.push({ lineRef: id, itemId: id, label: nameLine(0, productCode).code })
      }
      registerSettlement(bundle, ports.settlement)
      // Keep this return behind everything a locked document still needs: what is registered after
      // it is missing there.
      if (customerLocked) return
      registerTapButton(bundle, 'header/customer', '选择客户', onOpenCustomerPicker, {
        aliases: ['客户', '换客户'],
        value: customer?.name ?? WALK_IN_DISPLAY_NAME,
      })
    },
    registerTools: (registry) => registerCustomerTool(registry, ports),
  })
}

/**
 * Amounts of the difference are passed on with their side, while how it is paid goes through the
 * same operables as on other documents.
 */
function registerSettlement(bundle: SnapshotBundle, settlement: ExchangeSettlement): void {
  // Zero passes, for an even exchange; a negative amount doesn't, since the side already tells the
  // direction.
  const accept = (yuan: number) => yuan >= 0
  for (const side of ['collected', 'refunded', 'either'] as const) {
    const label = DIFFERENCES[side]
    const settleTo = (yuan: number) => settlement.settle(side, yuan)
    // One target for each side, as `settlement/difference/refunded`.
    const ref = `settlement/difference/${side}`
    registerNumericInputField(bundle, ref, label, null, settleTo, { accept })
  }
  // Only to be read.
  const keep = { accept: () => false }
  const ref = 'settlement/letOff'
  registerNumericInputField(bundle, ref, '已优惠', settlement.letOff, () => undefined, keep)
  // With this prefix the shared operables land beside the ones above, as `settlement/paidAmount`;
  // none of their names may be `letOff` or begin with `difference/`.
  const words = { prefix: 'settlement', paidLabel: '实收实退', paidAliases: RECEIVED_NAMES }
  registerPaymentOperables(bundle, words, settlement)
}

/**
 * A new side won't compile without a label here, but the loop in `registerSettlement` lists the
 * sides by itself and needs it too.
 */
const DIFFERENCES: Readonly<Record<DifferenceSide, string>> = {
  collected: '补差价',
  refunded: '退差价',
  either: '差价',
}
/**
 * Read only when a snapshot is built, so it may stand below its readers. A collection without an
 * entry here doesn't compile.
 */
const NAMES = {
  salesExchangeReturn: { label: '退回商品', aliases: ['退回', '退货'] },
  salesExchangeOut: { label: '换出商品', aliases: ['换出', '换货'] },
} as const
