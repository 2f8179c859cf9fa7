/** For development: which texts are drawn, in which size. Collects nothing until it is switched on. */

import { createListeners } from '../../platform/listeners'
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

let isCollecting = false
let snapshot: readonly TextStyleProbe[] = []
const probes = new Map<string, TextStyleProbe>()
const probeListeners = createListeners()
const enabledListeners = createListeners()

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
  enabledListeners.tell()
}

export const isTextStyleProbeCollectionEnabled = () => isCollecting
export const getTextStyleProbes = () => snapshot
export const subscribeTextStyleProbes = probeListeners.subscribe
export const subscribeTextStyleProbeEnabled = enabledListeners.subscribe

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
  probeListeners.tell()
}
