import { createSerialRunner } from '../../services/tasks/serialRunner'
import { logPrinterConn } from './connectionLog'

/** Two of them at a time would cut each other off: every connect and every search over Bluetooth goes through here. */
export function runBleOperation<Result>(
  name: string,
  operation: () => Promise<Result>,
): Promise<Result> {
  return enqueue(bleOperations, 'ble.operation', { name }, operation)
}

/** One receipt after another, in the order in which they were asked for. */
export function runPrintSerialized<Result>(job: () => Promise<Result>): Promise<Result> {
  return enqueue(printJobs, 'client.print_queue', {}, job)
}

const bleOperations = createSerialRunner()
const printJobs = createSerialRunner()

function enqueue<Result>(
  run: ReturnType<typeof createSerialRunner>,
  event: string,
  fields: Readonly<Record<string, unknown>>,
  operation: () => Promise<Result>,
): Promise<Result> {
  return new Promise((resolve, reject) => {
    run(async () => {
      logPrinterConn(`${event}.begin`, fields)
      try {
        resolve(await operation())
      } catch (error) {
        reject(error)
      } finally {
        logPrinterConn(`${event}.done`, fields)
      }
    })
  })
}
