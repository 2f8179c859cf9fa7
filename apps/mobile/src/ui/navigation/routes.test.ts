import { expect, it } from 'vitest'
import type { PlainRouteName, RouteTarget } from './routes'

const open = (...[name]: RouteTarget) => name

it('a misspelt route, and one without its parameters, do not compile', () => {
  const returnTo: PlainRouteName = 'Sales'
  const opened = [
    open(returnTo),
    open('RoleEdit'),
    open('SalesOrderDetail', { orderId: 'o1' }),
    // @ts-expect-error
    open('SalesOrderDetial', { orderId: 'o1' }),
    // @ts-expect-error
    open('SalesOrderDetail', { billNo: 'XS1' }),
    // @ts-expect-error
    open('SalesOrderDetail'),
    // @ts-expect-error
    open('DocumentCenter', { initialTab: 'sale' }),
  ]
  // The wrong calls run too, since `open` just returns the name: three right and four wrong.
  expect(opened).toHaveLength(7)
})
