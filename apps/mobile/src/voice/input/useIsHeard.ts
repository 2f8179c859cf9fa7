import { useState } from 'react'
import { useTenantFeatureFlag } from '../../services/features/useTenantFeatureFlag'
import { canListen } from '../recorder/recording'

/** Whether a text field shows that it listens. */
export function useIsHeard(): boolean {
  const isEnabled = useTenantFeatureFlag('voiceInputEnabled')
  const [isHeard] = useState(canListen)
  return isEnabled && isHeard
}
