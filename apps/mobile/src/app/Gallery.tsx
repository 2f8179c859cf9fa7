/*
 * Shows the sections of the general gallery followed by three from the cart, the product search
 * and the documents. The first import is there for its side effect alone, so nothing refers to it
 * by name.
 */
import '../platform/pinyin/dictionary'
import { CartSection } from '../cart/ui/gallery/CartSection'
import { SummarySection } from '../documents/entry/frame/gallery/SummarySection'
import { ProductSearchGallery } from '../documents/entry/search/gallery/ProductSearchGallery'
import { GalleryScreen } from '../ui/gallery/GalleryScreen'
import { gallerySections } from '../ui/gallery/sections'

const SECTIONS = [
  ...gallerySections,
  { name: '购物车', Section: CartSection, ownsScroll: true },
  { name: '搜商品', Section: ProductSearchGallery },
  { name: '结算栏', Section: SummarySection, ownsScroll: true },
]

/** The controls of the kit, and those that know the business. */
export function Gallery() {
  return <GalleryScreen sections={SECTIONS} />
}
