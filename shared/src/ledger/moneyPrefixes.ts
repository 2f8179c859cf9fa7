/** What the number of a receipt or payment adds to that of its document, and the number that voids one to its own. */
export const MONEY_PREFIXES = {
  receipts: { create: 'RCT-', cancel: 'RCT-CAN-' },
  payments: { create: 'PMT-', cancel: 'PMT-CAN-' },
  expenses: { create: '', cancel: 'REV-' },
} as const
