import type { Migration } from './migrate'

/**
 * The schema, step by step; a step's number is its place here. New steps go to the end, and one
 * that has left the house is never changed, renamed or removed.
 */
export const migrations: readonly Migration[] = []
