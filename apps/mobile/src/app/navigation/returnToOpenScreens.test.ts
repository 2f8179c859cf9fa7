/*
 * Runs the real stack router with the changed `navigate` and follows its state through repeated
 * visits to a selection screen.
 */
import { CommonActions, StackRouter } from '@react-navigation/routers'
import { expect, it } from 'vitest'
import { returnToOpenScreens } from './returnToOpenScreens'

const original = StackRouter({})
/**
 * The order of the spreads matters: the second replaces `getStateForAction`, and all else stays
 * the stack router's own.
 */
const router = { ...original, ...returnToOpenScreens(original) }
const options = {
  routeNames: ['Home', 'Sales', 'CustomerSelect'],
  routeParamList: {},
  routeGetIdList: {},
}

it('who chooses a customer again and again works in one sales screen, with the last choice', () => {
  let state = router.getInitialState(options)
  const open = (name: string, params?: object) => {
    const next = router.getStateForAction(state, CommonActions.navigate(name, params), options)
    // The router gives null for an action it can't handle, and may give a state without all its
    // keys, which rehydrating fills in.
    if (next) state = router.getRehydratedState(next, options)
  }
  open('Sales')
  for (const customerId of ['a', 'b', 'c']) {
    open('CustomerSelect')
    open('Sales', { customerId })
  }
  // Each return to Sales also takes CustomerSelect off the stack, so three rounds leave two
  // routes.
  expect(state.routes.map(({ name }) => name)).toEqual(['Home', 'Sales'])
  expect(state.routes[1]?.params).toEqual({ customerId: 'c' })
  open('CustomerSelect')
  open('Sales')
  // Opened without parameters, Sales still has customer c from the last round.
  expect(state.routes[1]?.params).toEqual({ customerId: 'c' })
})
