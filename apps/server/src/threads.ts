/** Work that would keep all other requests waiting runs in threads of its own. */

import { once } from 'node:events'
import { join } from 'node:path'
import { Worker, type WorkerOptions } from 'node:worker_threads'

/** `file` is below the server's sources. */
export function startThread(file: string, options?: WorkerOptions): Worker {
  // Every command runs in the folder of the whole. `import.meta` would keep the browser tests from loading the server.
  const thread = new Worker(join(process.cwd(), 'apps/server/src', file), options)
  thread.unref()
  // An error that nobody waits for would end the server.
  return thread.on('error', () => {})
}

/** The thread's next message. A thread that fails or takes longer than `patience` is ended. */
export async function askThread<Answer>(
  thread: Worker,
  question: unknown,
  patience: number,
): Promise<Answer> {
  try {
    const answered = once(thread, 'message', { signal: AbortSignal.timeout(patience) })
    thread.postMessage(question)
    const [answer] = await answered
    return answer
  } catch (error) {
    void thread.terminate()
    throw error
  }
}
