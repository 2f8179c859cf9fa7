/** The product that a question names by its code. */

export const PRODUCT_CODE = /(?<![\d.])[a-z]*\d{3,}[\w-]*(?!\d*[年月日天])/i

/** All goods for a question that names none. A code is letters and digits, so it can't end the text. */
export function ofProduct(question: string): string {
  const [code] = PRODUCT_CODE.exec(question) ?? []
  return code ? `product ilike '${code}%'` : 'true'
}
