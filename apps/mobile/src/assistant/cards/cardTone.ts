/*
 * Turns a figure's tone into a colour; missing or unknown tones get the primary text colour.
 */
import { Colors } from '../../ui/tokens'

export function toneColor(tone: string | undefined): string {
  if (tone === 'positive') return Colors.success.main
  if (tone === 'negative') return Colors.error.main
  return tone === 'warning' ? Colors.warning.main : Colors.text.primary
}
