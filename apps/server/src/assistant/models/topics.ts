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
  purchases,
  spending,
  supplierDebts,
} from './topics/money'
import { comparison, customers, monthlyTrend, sales, salesTrend, staff } from './topics/sales'
import type { Topic } from './topics/topic'

/** The first that knows all notions of a question answers it. */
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
