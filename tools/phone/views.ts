/** The tree of views that the application draws, and what it is told of them. Nothing is laid out. */

import type { Realm } from './realm'

type Props = Readonly<Record<string, unknown>>
type Handler = (instance: object, event: string, payload: unknown) => void

export type Views = ReturnType<typeof openViews>

export const WINDOW = { width: 390, height: 844 }
const ROW_HEIGHT = 80

export class View {
  /** By it the library of animations knows what belongs to the phone. */
  readonly REANIMATED_MAGIC_KEY = true

  constructor(
    readonly tag: number,
    readonly kind: string,
    readonly props: Props,
    /** What the application knows the view by. */
    readonly instance: object,
    readonly children: View[],
  ) {}

  clone(changes: Props = {}, children: readonly View[] = []): View {
    const props = { ...this.props, ...changes }
    return new View(this.tag, this.kind, props, this.instance, [...children])
  }
}

export function openViews({ globals, give, enter, later }: Realm) {
  let drawn: readonly View[] = []
  const greeted = new Set<number>()
  const texts = new Map<number, { text: string; edits: number }>()
  let handler: Handler = () => {}
  let focused: View | undefined
  let drawnAt = 0

  const tell = (view: View, event: string, payload: Props = {}) =>
    enter(() => handler(view.instance, event, give({ target: view.tag, ...payload })))

  const greet = (view: View) => {
    if (view.props.onLayout) tell(view, 'topLayout', { layout: boxOf(view) })
    if (view.kind === 'RNCSafeAreaProvider') {
      const insets = { top: 24, right: 0, bottom: 16, left: 0 }
      tell(view, 'topInsetsChange', { insets, frame: { x: 0, y: 0, ...WINDOW } })
    }
    if (view.props.autoFocus) focus(view)
    if (view.props.onCameraReady) tell(view, 'topCameraReady')
  }
  const focus = (view: View | undefined) => {
    const left = focused
    if (left?.tag === view?.tag) return
    focused = view
    if (left) {
      tell(left, 'topBlur')
      tell(left, 'topEndEditing', { text: textIn(left) })
    }
    if (view) tell(view, 'topFocus')
  }
  const textIn = ({ tag, props }: View) => texts.get(tag)?.text ?? String(props.text ?? '')

  const command = (node: View, name: string, [edits, text]: readonly unknown[]) => {
    if (name === 'focus') later(() => focus(node))
    if (name === 'blur' && focused?.tag === node.tag) later(() => focus(undefined))
    // The application answers an edit with what it made of it; an answer to an earlier one comes too late.
    const field = texts.get(node.tag)
    if (name === 'setTextAndSelection' && field && typeof text === 'string') {
      if (Number(edits) >= field.edits) field.text = text
    }
  }
  const measure = (node: View, answer: (...box: number[]) => void) =>
    answer(0, 0, boxOf(node).width, boxOf(node).height, 0, 0)

  const measuring = {
    measure,
    measureInWindow: measure,
    measureLayout: (node: View, _base: View, _fail: unknown, answer: () => void) =>
      measure(node, answer),
  }
  Object.assign(globals, {
    nativeFabricUIManager: {
      createNode: (tag: number, kind: string, _root: number, props: Props, instance: object) =>
        new View(tag, kind, { ...props }, instance, []),
      cloneNodeWithNewChildren: (node: View) => node.clone(),
      cloneNodeWithNewChildrenAndProps: (node: View, changes: Props) => node.clone(changes),
      cloneNodeWithNewProps: (node: View, changes: Props) => node.clone(changes, node.children),
      createChildSet: () => [],
      appendChild: (parent: View, child: View) => parent.children.push(child),
      appendChildToSet: (set: View[], child: View) => set.push(child),
      completeRoot(_root: number, children: View[]) {
        drawn = children
        drawnAt = performance.now()
        for (const view of allBelow(children)) {
          if (!greeted.has(view.tag)) later(() => greet(view))
          greeted.add(view.tag)
        }
      },
      registerEventHandler(own: Handler) {
        handler = own
      },
      dispatchCommand: command,
      ...measuring,
      setIsJSResponder() {},
      unstable_DefaultEventPriority: 32,
      unstable_DiscreteEventPriority: 2,
      unstable_getCurrentEventPriority: () => 2,
    },
    RN$LegacyInterop_UIManager_getConstants: () => ({}),
    RN$LegacyInterop_UIManager_getConstantsForViewManager: () => ({}),
  })

  return {
    drawn: () => drawn,
    /** The view of each. */
    gestures: new Map<number, number>(),
    /** When the application has drawn last, as `performance.now()` has it. */
    drawnAt: () => drawnAt,
    tell,
    focus,
    textIn,
    /** For the module by which React Native asks for a view's surroundings. */
    surroundings: {
      ...measuring,
      linkRootNode: () => ({}),
      getBoundingClientRect: () => [0, 0, 0, 0],
      getParentNode: ({ tag }: View) =>
        allBelow(drawn).find(({ children }) => children.some((child) => child.tag === tag))
          ?.instance ?? null,
    },
    write(view: View, text: string) {
      const edits = (texts.get(view.tag)?.edits ?? 0) + 1
      texts.set(view.tag, { text, edits })
      tell(view, 'topChange', { text, eventCount: edits })
    },
  }
}

export function allBelow(views: readonly View[]): readonly View[] {
  const all = [...views]
  for (const view of all) all.push(...view.children)
  return all
}

/** Lists draw as many rows as there is room for: what holds one is as high as the window, all else as a row or bar. */
function boxOf(view: View) {
  const holdsList = allBelow([view]).some(({ kind }) => kind === 'RCTScrollView')
  return { x: 0, y: 0, width: WINDOW.width, height: holdsList ? WINDOW.height : ROW_HEIGHT }
}
