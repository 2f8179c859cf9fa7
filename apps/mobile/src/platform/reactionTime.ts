/** In ms. Nobody sees what has appeared, reads it and answers in less: such a tap was meant for what lay there before. */
export const REACTION_TIME = 500
