export type PasswordStrength = 'weak' | 'medium' | 'strong'

const SHORTEST = 8
const LONG = 12
const KINDS_OF_CHARACTER = [/[a-z]/, /[A-Z]/, /[0-9]/, /[^a-zA-Z0-9]/]

/** Advice for the user. What the server accepts is decided by `passwordStrengthSchema`. */
export function calculatePasswordStrength(password: string): PasswordStrength {
  if (password.length < SHORTEST) return 'weak'
  const kinds = KINDS_OF_CHARACTER.filter((kind) => kind.test(password)).length
  const score = kinds + (password.length >= LONG ? 1 : 0)
  if (score <= 2) return 'weak'
  return score === 3 ? 'medium' : 'strong'
}
