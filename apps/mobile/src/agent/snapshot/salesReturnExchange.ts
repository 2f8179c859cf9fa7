/** What a customer's return or exchange shows the agent and lets it do: two lists, of which one is shown. */

import type { ScreenAgentCollectionRef } from '@corvane/shared/ai'
import { screenAgentCollectionActivationRef } from '@corvane/shared/ai'
import { WALK_IN_DISPLAY_NAME } from '@corvane/shared/ledger'
import type { FoundPartner } from '../../queries/partners/search'
import { type CustomerToolPorts, registerCustomerTool } from '../tools/salesCustomer'
import type { SnapshotBundle } from './bundle'
import { buildListSnapshot, type ListScreenPorts } from './lists'
import { registerTapButton } from './operables'

const COLLECTIONS = ['salesExchangeReturn', 'salesExchangeOut'] as const

export interface SalesReturnExchangePorts extends ListScreenPorts, CustomerToolPorts {
  readonly active: (typeof COLLECTIONS)[number]
  readonly activate: (collection: ScreenAgentCollectionRef) => void
  readonly customer: FoundPartner | null
  readonly customerLocked: boolean
  readonly onOpenCustomerPicker: () => void
}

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
      for (const collection of COLLECTIONS) {
        const { label, aliases } = NAMES[collection]
        const activate = () => ports.activate(collection)
        const ref = screenAgentCollectionActivationRef(collection)
        registerTapButton(bundle, ref, label, activate, { aliases, value: collection === active })
      }
      if (customerLocked) return
      registerTapButton(bundle, 'header/customer', '选择客户', onOpenCustomerPicker, {
        aliases: ['客户', '换客户'],
        value: customer?.name ?? WALK_IN_DISPLAY_NAME,
      })
    },
    registerTools: (registry) => registerCustomerTool(registry, ports),
  })
}

const NAMES = {
  salesExchangeReturn: { label: '退回商品', aliases: ['退回', '退货'] },
  salesExchangeOut: { label: '换出商品', aliases: ['换出', '换货'] },
} as const
