/**
 * Phones move a list without waiting for its rows. (The file ends in .tsx as the one for browsers does: the bundler
 * takes any .ts before it looks for .web.tsx.)
 */
export const ROWS_BETWEEN_FRAMES = {}
