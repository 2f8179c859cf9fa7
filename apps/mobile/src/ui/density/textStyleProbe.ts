/** For development: which texts are drawn, in which size. Collects nothing until it is switched on. */

import type { ContentDensity } from './density'
import type { TypeRole } from './tables'

/** Set it while working on sizes: the gallery then lists them. A shipped application never pays for it. */
export const ENABLE_CONTENT_DENSITY_DEBUG_OVERLAY: boolean = false

export interface TextStyleProbe {
  readonly id: string
  readonly label: string
  readonly role: TypeRole
  readonly density: ContentDensity
  readonly fontSize?: number | undefined
  readonly lineHeight?: number | undefined
  readonly testID?: string | undefined
}

type Listener = () => void

let isCollecting = false
let snapshot: readonly TextStyleProbe[] = []
const probes = new Map<string, TextStyleProbe>()
const probeListeners = new Set<Listener>()
const enabledListeners = new Set<Listener>()

export function registerTextStyleProbe(probe: TextStyleProbe): void {
  if (!isCollecting) return
  probes.set(probe.id, probe)
  publish()
}

export function unregisterTextStyleProbe(id: string): void {
  if (probes.delete(id)) publish()
}

export function setTextStyleProbeCollectionEnabled(enabled: boolean): void {
  if (enabled === isCollecting) return
  isCollecting = enabled
  if (!enabled && probes.size > 0) {
    probes.clear()
    publish()
  }
  for (const listener of enabledListeners) listener()
}

export const isTextStyleProbeCollectionEnabled = () => isCollecting
export const getTextStyleProbes = () => snapshot
export const subscribeTextStyleProbes = (listener: Listener) => subscribe(probeListeners, listener)
export const subscribeTextStyleProbeEnabled = (listener: Listener) =>
  subscribe(enabledListeners, listener)

/** The words that a tree of children shows. */
export function extractTextLabel(children: unknown): string {
  if (typeof children === 'string' || typeof children === 'number') return String(children)
  if (Array.isArray(children)) return children.map(extractTextLabel).join('')
  if (typeof children !== 'object' || children === null || !('props' in children)) return ''
  const { props } = children
  const hasChildren = typeof props === 'object' && props !== null && 'children' in props
  return hasChildren ? extractTextLabel(props.children) : ''
}

function publish(): void {
  snapshot = [...probes.values()]
  for (const listener of probeListeners) listener()
}

function subscribe(listeners: Set<Listener>, listener: Listener): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}
