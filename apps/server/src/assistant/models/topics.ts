/** What can be asked without a language model. */

import {
  bestSellers,
  productCosts,
  restocking,
  returnedGoods,
  slowSellers,
  stock,
} from './topics/goods'
import { customerDebts, grossProfit, moneyFlow, purchases, supplierDebts } from './topics/money'
import { customers, sales, salesTrend, staff } from './topics/sales'
import type { Topic } from './topics/topic'

/** The first whose words are in the question answers it. */
export const TOPICS: readonly Topic[] = [
  productCosts,
  grossProfit,
  supplierDebts,
  customerDebts,
  restocking,
  returnedGoods,
  slowSellers,
  staff,
  customers,
  bestSellers,
  salesTrend,
  stock,
  purchases,
  moneyFlow,
  sales,
]
