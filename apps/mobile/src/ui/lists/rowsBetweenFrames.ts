/** Phones move a list without waiting for its rows. */
export const ROWS_BETWEEN_FRAMES = {}
