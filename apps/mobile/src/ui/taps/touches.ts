import { createListeners } from '../../platform/listeners'

/** Tells of each touch of a device's screen, before whatever lies under the finger hears of it. */
export const touches = createListeners()
