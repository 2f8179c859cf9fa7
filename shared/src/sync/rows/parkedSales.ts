/** A parked sale that two devices take up at the same time is sold twice: its row then names both sales. */

import { z } from 'zod'
import { parseStoredJson } from '../../records/storedJson'

const soldSchema = z.looseObject({ soldAs: z.array(z.string()).catch([]) })

/** The numbers of the sales that it has become, by its summary. */
export function readSoldAs(summaryJson: unknown): readonly string[] {
  return soldSchema.safeParse(parseStoredJson(String(summaryJson))).data?.soldAs ?? []
}

export function withSoldAs(summaryJson: unknown, billNos: readonly string[]): string {
  const text = String(summaryJson)
  const summary = soldSchema.safeParse(parseStoredJson(text)).data
  const soldAs = [...new Set([...billNos, ...(summary?.soldAs ?? [])])]
  return summary && soldAs.length > 0 ? JSON.stringify({ ...summary, soldAs }) : text
}
