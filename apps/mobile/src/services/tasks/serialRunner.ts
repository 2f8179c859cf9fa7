export type Job = () => Promise<unknown>

/**
 * Runs jobs strictly one after another, in the order of the calls. A failing job doesn't stop the next one;
 * who needs its outcome handles it inside the job.
 */
export function createSerialRunner(): (job: Job) => void {
  let tail: Promise<void> | undefined
  return (job) => {
    const run: Promise<void> = (tail ? tail.then(() => settle(job)) : settle(job)).then(() => {
      if (tail === run) tail = undefined
    })
    tail = run
  }
}

async function settle(job: Job): Promise<void> {
  try {
    await job()
  } catch {
    // The job's own business.
  }
}
