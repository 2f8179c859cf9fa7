import type { BrowseServices } from './types'

/** Browsers don't look around in the network. */
export const browseServices: BrowseServices = () => () => {}
