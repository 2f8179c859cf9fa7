/** Whether a shop's two spec axes are colour and size, with their ways of speaking, or its own. */

import type { SpecProfile } from '../../recognition/speech/spokenSpecValue'
import {
  DEFAULT_SPEC_AXIS_LABELS,
  type SpecAxisLabels,
} from '../../records/settings/specAxisLabels'
import type { ScreenAgentDefinition } from './screens'

export interface SpecAxes {
  readonly axis1: string
  readonly axis2: string
}

interface AxesContext {
  readonly specAxes?: SpecAxes | undefined
}

const DEFAULT_AXES = specAxesFromLabels(DEFAULT_SPEC_AXIS_LABELS)

export function specAxesFromLabels({ color, size }: SpecAxisLabels): SpecAxes {
  return { axis1: color.trim(), axis2: size.trim() }
}

export function screenAgentSpecProfile(labels: SpecAxisLabels): SpecProfile {
  return profileOf(specAxesFromLabels(labels))
}

export function screenAgentProfileFromContext(context: AxesContext | undefined): SpecProfile {
  return profileOf(context?.specAxes ?? DEFAULT_AXES)
}

/** "stale" when the shop has renamed its axes since the snapshot; nothing on a screen without specs. */
export function resolveScreenAgentSpecProfile(
  { capabilities }: Pick<ScreenAgentDefinition, 'capabilities'>,
  context: AxesContext | undefined,
  labels: SpecAxisLabels = DEFAULT_SPEC_AXIS_LABELS,
): SpecProfile | 'stale' | undefined {
  if (!capabilities.productSpecs) return undefined
  const axes = context?.specAxes
  const isCurrent = axes !== undefined && areSameAxes(axes, specAxesFromLabels(labels))
  return isCurrent ? profileOf(axes) : 'stale'
}

function profileOf(axes: SpecAxes): SpecProfile {
  return areSameAxes(axes, DEFAULT_AXES) ? 'apparel' : 'general'
}

function areSameAxes(a: SpecAxes, b: SpecAxes): boolean {
  return a.axis1 === b.axis1 && a.axis2 === b.axis2
}
