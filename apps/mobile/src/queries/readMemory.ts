/** Started as a process of its own, since memory that was used before would hide what a read takes. */

import { measurePeakMemory } from '../../../../tools/peakMemory'
import { openNodeSqlite } from '../platform/sqlite/nodeSqlite'
import { measureReadMemory } from './readSpeed'

const [file = ''] = process.argv.slice(2)
void measureReadMemory(openNodeSqlite, file, measurePeakMemory).then((growths) => {
  process.send?.(growths, () => process.exit())
})
