/** Money in cents, prices and how they read. */

export * from './amountText'
export * from './cents'
export * from './decimalBounds'
export * from './moneySql'
export * from './typedNumber'
export * from './unitPrice'
