/** What can be asked without a language model. */

import {
  bestSellers,
  productCosts,
  restocking,
  returnedGoods,
  slowSellers,
  soldGoods,
  stock,
} from './topics/goods'
import {
  customerDebts,
  expenses,
  grossProfit,
  moneyFlow,
  netProfit,
  owedToSuppliers,
  purchases,
  spending,
  supplierDebts,
} from './topics/money'
import {
  bestCustomers,
  bestStaff,
  comparison,
  customers,
  monthlyTrend,
  sales,
  salesTrend,
  staff,
} from './topics/sales'
import type { Topic } from './topics/topic'

/** The first that knows all notions of a question answers it. */
export const TOPICS: readonly Topic[] = [
  productCosts,
  grossProfit,
  netProfit,
  supplierDebts,
  owedToSuppliers,
  customerDebts,
  restocking,
  returnedGoods,
  slowSellers,
  staff,
  bestStaff,
  customers,
  bestCustomers,
  bestSellers,
  soldGoods,
  monthlyTrend,
  salesTrend,
  stock,
  purchases,
  expenses,
  moneyFlow,
  spending,
  sales,
  comparison,
]
