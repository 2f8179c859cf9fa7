import { CartSection } from '../cart/ui/gallery/CartSection'
import { GalleryScreen } from '../ui/gallery/GalleryScreen'
import { gallerySections } from '../ui/gallery/sections'

const SECTIONS = [...gallerySections, { name: '购物车', Section: CartSection, ownsScroll: true }]

/** The controls of the kit, and those that know the business. */
export function Gallery() {
  return <GalleryScreen sections={SECTIONS} />
}
