import { ErrorHandler } from '../../services/errors/errorHandler'
import { assertOfflineWriteAllowed } from '../../services/offline/offlinePolicy'

/** Refused where it has to wait for the network. A failure is logged here; the screen that called tells the user. */
export async function writeReported<Result>(
  operation: string,
  failure: string,
  write: () => Promise<Result>,
): Promise<Result> {
  try {
    await assertOfflineWriteAllowed(operation)
    return await write()
  } catch (error) {
    ErrorHandler.handleSilent(error, failure)
    throw error
  }
}
