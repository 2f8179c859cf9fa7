export interface LatestTask {
  /** Starts a load and gives its number; every earlier load is overtaken. */
  readonly begin: () => number
  readonly capture: () => number
  /** Whether the load with this number may still deliver its result. */
  readonly isCurrent: (generation: number) => boolean
  readonly cancel: () => void
}

/** A closed task lets nothing be delivered, whatever began before or meanwhile. */
export function createLatestTask() {
  let generation = 0
  let isOpen = true
  const begin = () => ++generation
  const task: LatestTask = {
    begin,
    capture: () => generation,
    isCurrent: (asked) => isOpen && asked === generation,
    cancel: () => void begin(),
  }
  return {
    task,
    open: () => {
      isOpen = true
    },
    close: () => {
      isOpen = false
      begin()
    },
  }
}
