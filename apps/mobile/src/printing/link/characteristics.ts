/** Where a Bluetooth printer takes its data: no standard says it, but makers keep to a few habits. */

import type { BleCharacteristic, BleService } from '../../platform/printer/types'
import type { BlePrinter } from '../savedPrinter'

export interface WritableCharacteristic
  extends Pick<BlePrinter, 'serviceUUID' | 'characteristicUUID' | 'writeType'> {
  readonly displayName: string
  /** On request it confirms what it was sent. */
  readonly givesAnswers: boolean
}

/** The likeliest first. */
export function findWritableCharacteristics(
  services: readonly BleService[],
): readonly WritableCharacteristic[] {
  return services
    .flatMap(({ uuid: serviceUUID, characteristics }) =>
      characteristics.flatMap(({ characteristic: characteristicUUID, properties }) => {
        const writeType = writeTypeOf(properties)
        const score = scoreService(serviceUUID, characteristicUUID)
        if (!writeType || score === undefined) return []
        const displayName = `${shortenUUID(serviceUUID)} / ${shortenUUID(characteristicUUID)}`
        const givesAnswers = properties.Write !== undefined
        const place = { serviceUUID, characteristicUUID }
        const candidate = { ...place, writeType, displayName, givesAnswers }
        return [{ candidate, score: score + (writeType === 'withoutResponse' ? 10 : 0) }]
      }),
    )
    .sort((a, b) => b.score - a.score)
    .map(({ candidate }) => candidate)
}

/** Where this printer takes its data, as it has it now. */
export function findSavedCharacteristic(
  services: readonly BleService[],
  saved: BlePrinter,
): WritableCharacteristic | undefined {
  return findWritableCharacteristics(services).find(
    ({ serviceUUID, characteristicUUID }) =>
      bleUuidLooselyEqual(serviceUUID, saved.serviceUUID) &&
      bleUuidLooselyEqual(characteristicUUID, saved.characteristicUUID),
  )
}

/** Systems write one and the same UUID short or long, in small letters or capitals. */
function bleUuidLooselyEqual(a: string, b: string): boolean {
  const [first, second] = [a, b].map((uuid) => uuid.toLowerCase().replace(/[^0-9a-f]/gu, ''))
  if (first === undefined || second === undefined || first === second) return first === second
  const isLongEnough = first.length >= 4 && second.length >= 4
  return isLongEnough && (first.includes(second) || second.includes(first))
}

function writeTypeOf(
  properties: BleCharacteristic['properties'],
): BlePrinter['writeType'] | undefined {
  if (properties.WriteWithoutResponse) return 'withoutResponse'
  return properties.Write ? 'withResponse' : undefined
}

interface Habit {
  readonly service: string
  readonly score: number
  readonly characteristic?: string
  /** With this very characteristic. */
  readonly best?: number
}

const HABITS: readonly Habit[] = [
  { service: 'ff00', score: 1000, characteristic: 'ff02', best: 1050 },
  { service: 'fee7', score: 900, characteristic: 'fec7', best: 950 },
  { service: '18f0', score: 800, characteristic: '2af1', best: 850 },
  { service: '49535343', score: 600 },
  { service: 'e7810a71', score: 500 },
  { service: '6e400001', score: 400, characteristic: '6e400002', best: 450 },
]

/** Name, battery and the like of every device. */
const NOT_FOR_PRINTING: ReadonlySet<string> = new Set(['1800', '1801', '180a', '180f'])

function scoreService(serviceUUID: string, characteristicUUID: string): number | undefined {
  const service = shortForm(serviceUUID)
  if (NOT_FOR_PRINTING.has(service)) return undefined
  const habit = HABITS.find((known) => isNamed(service, known.service))
  if (!habit) return 0
  const { characteristic, best, score } = habit
  const isBest = characteristic && isNamed(shortForm(characteristicUUID), characteristic)
  return isBest && best ? best : score
}

/** Short names are whole ones, long ones begin so. */
function isNamed(uuid: string, name: string): boolean {
  return name.length === 4 ? uuid === name : uuid.startsWith(name)
}

function shortForm(uuid: string): string {
  const text = uuid.toLowerCase()
  return /^0000([0-9a-f]{4})-0000-1000-8000-00805f9b34fb$/u.exec(text)?.[1] ?? text
}

function shortenUUID(uuid: string): string {
  return uuid.slice(0, 8).toUpperCase()
}
