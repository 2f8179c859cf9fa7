/*
 * Binds the functions of ./creation to one scope and to the current permissions and axis labels,
 * so that a component passes just a type and a name, or a list of requests. All three functions
 * get the same creator object.
 */
import { useMemo } from 'react'
import { usePermissionCheck } from '../../../services/rights/rights'
import { useSpecAxisLabels } from '../../../services/settings/specAxisLabels'
import type { AttributeItem, AttributeType } from '../stores/attributeStore'
import {
  type AttributeRequest,
  canCreateAttribute,
  createAttribute,
  type PreparedAttributes,
  prepareAttributes,
} from './creation'

export interface AttributeActions {
  readonly canCreateAttribute: (type: AttributeType) => boolean
  readonly onCreateAttribute: (type: AttributeType, name: string) => Promise<AttributeItem>
  readonly onCreateAttributes: (
    requests: readonly AttributeRequest[],
  ) => Promise<PreparedAttributes>
}

export function useAttributeActions(scope?: string): AttributeActions {
  const { permissions } = usePermissionCheck()
  const labels = useSpecAxisLabels()
  // The functions keep their identity until the scope, the permissions or the labels change, so
  // they can stand in dependency lists.
  return useMemo(() => {
    const creator = { scope, permissions, labels }
    return {
      canCreateAttribute: (type) => canCreateAttribute(creator, type),
      onCreateAttribute: (type, name) => createAttribute(creator, { type, name }),
      onCreateAttributes: (requests) => prepareAttributes(creator, requests),
    }
  }, [scope, permissions, labels])
}
