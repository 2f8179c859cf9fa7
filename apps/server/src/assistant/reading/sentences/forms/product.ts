import type { Cursor } from '../cursor'
import type { Goods } from '../wishes'

/** "26014", "第二行", and one product with number and name: "26014手提包", "两件衬衫，26012白色S". */
export function readProduct(c: Cursor): Goods | undefined {
  // What it says, the screen and the sentence before it know.
  c.take('this')
  const said = c.take('goods') ?? c.take('place')
  if (said?.kind !== 'goods' || (said.number && said.name)) return said
  const more = c.attempt(() => {
    if (!said.number) c.take('pause')
    return c.take('goods', ({ number, name }) => (said.number ? !number : !name))
  })
  if (!more) return said
  const [number, name] = [said.number ?? more.number, said.name ?? more.name]
  return { ...said, number, name, to: more.to }
}
