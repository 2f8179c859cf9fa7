/** Devices read a screen by where its parts stand. */
export function keepReadingOrder(_row: unknown): void {}
