/** What the shopkeeper sees and does. */

import { setTimeout as wait } from 'node:timers/promises'
import { REACTION_TIME } from '../../apps/mobile/src/platform/reactionTime'
import type { Device } from './device'
import { allBelow, type View } from './views'

type Label = string | RegExp

/** A busy machine is slow, not wrong. */
const PATIENCE = 60_000
const HOME = /今日净销售额/
const DEEPEST_PAGE = 5

export function openScreen({ realm, views, state }: Device) {
  const shown = () => views.drawn().flatMap(visibleBelow)
  const read = () => shown().map(readView).filter(Boolean).join(' · ')
  const readView = (view: View) =>
    isField(view) ? `[${nameOf(view)}: ${views.textIn(view)}]` : textOf(view)

  /** Until it answers with something; otherwise it is told what the screen showed instead. */
  async function waitFor<Found>(wanted: Label, find: () => Found | undefined): Promise<Found> {
    const end = Date.now() + PATIENCE
    while (Date.now() < end && realm.failures.length === 0) {
      const found = find()
      if (found) return found
      await wait(10)
    }
    const { alert } = state
    const above = alert ? `\nAn alert says: ${alert.text} ${alert.buttons}` : ''
    const failures = realm.failures.map((failure) => `\n${failure}`).join('')
    throw new Error(`${wanted} never came. The screen shows:\n${read()}${above}${failures}`)
  }

  const find = (label: Label) =>
    shown().filter((view) => matches(nameOf(view), label) || matches(textOf(view), label))
  const findButton = (label: Label) => (state.alert ? undefined : find(label)[0])

  /** Each view has a place of its own, far from all others. */
  const touch = (view: View, isDown: boolean) => {
    const place = { pageX: view.tag * 100, pageY: 0, timestamp: Date.now() }
    const finger = { target: view.tag, identifier: 0, ...place }
    const touches = isDown ? [finger] : []
    views.tell(view, isDown ? 'topTouchStart' : 'topTouchEnd', {
      ...finger,
      touches,
      changedTouches: [finger],
    })
    for (const [handlerTag, tag] of views.gestures) {
      const outer = shown().filter((shownView) => shownView.tag === tag)
      const isTouched = allBelow(outer).some((inner) => inner.tag === view.tag)
      // From 0, undetermined, to 2, begun; then to 1, failed: the finger hasn't moved.
      const change = isDown ? { oldState: 0, state: 2 } : { oldState: 2, state: 1 }
      if (isTouched) realm.tell('onGestureHandlerStateChange', { handlerTag, ...change })
    }
  }

  /** A hand waits until the screen stands still. */
  const rest = async () => {
    do await wait()
    while (realm.isBusy())
  }

  const answer = async (button: string) => {
    const alert = await waitFor(button, () =>
      state.alert?.buttons.includes(button) ? state.alert : undefined,
    )
    // The application takes it for a slip if anybody answers sooner.
    realm.skip(REACTION_TIME)
    alert.press(button)
    await rest()
  }
  const see = (text: Label) => waitFor(text, () => matches(read(), text) || find(text)[0])
  const back = async () => {
    realm.tell('hardwareBackPress')
    await rest()
  }

  return {
    answer,
    back,
    see,
    async tap(label: Label) {
      const view = await waitFor(label, () => findButton(label))
      touch(view, true)
      touch(view, false)
      await rest()
    },
    /** Speaks while a finger rests on the button. */
    async say(sentence: string, label: Label) {
      const view = await waitFor(label, () => findButton(label))
      touch(view, true)
      await waitFor(label, () => state.hear ?? state.alert)
      state.hear?.(sentence)
      touch(view, false)
      await rest()
    },
    async type(field: string, text: string, end: 'leave' | 'submit' | 'stay' = 'leave') {
      const input = await waitFor(field, () => find(field).find(isField))
      views.focus(input)
      views.write(input, text)
      await rest()
      if (end === 'submit') views.tell(input, 'topSubmitEditing', { text })
      if (end !== 'stay') views.focus(undefined)
      await rest()
    },
    async goHome() {
      for (let page = 0; page < DEEPEST_PAGE && !HOME.test(read()); page += 1) await back()
      await see(HOME)
    },
  }
}

function matches(text: string, label: Label): boolean {
  return typeof label === 'string' ? text === label : label.test(text)
}

const isField = ({ kind }: View) => kind === 'AndroidTextInput'
const nameOf = ({ props }: View) => String(props.accessibilityLabel ?? props.placeholder ?? '')
const textOf = (view: View) => (view.kind === 'RCTText' ? lettersIn(view) : '')

function lettersIn({ props, children }: View): string {
  return String(props.text ?? '') + children.map(lettersIn).join('')
}

/** What stands above hides the rest: a stack shows its last screen alone. */
function visibleBelow(view: View): readonly View[] {
  const { display, importantForAccessibility, activityState } = view.props
  const isHidden = importantForAccessibility === 'no-hide-descendants' || activityState === 0
  if (display === 'none' || isHidden) return []
  const top = view.children.filter(({ kind }) => kind === 'RNSScreen').at(-1)
  const children = view.children.filter((child) => child.kind !== 'RNSScreen' || child === top)
  return [view, ...children.flatMap(visibleBelow)]
}
