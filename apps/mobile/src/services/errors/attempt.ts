import { ErrorHandler } from './errorHandler'

/** True when it was done; otherwise the user is told what failed, under the title. */
export async function attempt(title: string, work: () => Promise<unknown>): Promise<boolean> {
  try {
    await work()
    return true
  } catch (error) {
    ErrorHandler.handleWithTitle(error, title)
    return false
  }
}
