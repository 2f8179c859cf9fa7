/** Nobody sells for so much more than usual: then the price may be that of all pieces together. */
const FAR_MORE = 1.3

/** "两件五百" of coats that cost 299 means both; "两件两百八" means each. */
export function soundsLikeTotal(said: number, count: number, usual: number): boolean {
  if (count < 2 || usual <= 0 || said < usual * FAR_MORE) return false
  // Whichever is fewer times off.
  return said * (said / count) > usual * usual
}
