/**
 * Pairs each stored place type with its label; an unknown type shows unchanged.
 */
export const LOCATION_TYPES = [
  { value: 'zone', label: '区域' },
  { value: 'shelf', label: '货架' },
  { value: 'bin', label: '货位' },
] as const

export function formatLocationType(type: string): string {
  return LOCATION_TYPES.find(({ value }) => value === type)?.label ?? type
}
