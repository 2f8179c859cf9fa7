/** How a screen finds out where and how large it is drawn, and shows a list beside its details. */

export {
  ContentDensityProvider,
  useContentDensity,
  useContentDensityScope,
  useIsSplitPane,
} from '../density/ContentDensityProvider'
export {
  MASTER_DETAIL_MASTER_WIDTH,
  resolveContentDensity,
  WIDE_LAYOUT_MIN_WIDTH,
} from '../density/density'
export { LayoutProvider, useLayoutDimensions, useLayoutWide } from '../density/LayoutProvider'
export { DetailPresentationProvider, useDetailPresentation } from './DetailPresentationProvider'
export { MasterDetailEmptyPane } from './MasterDetailEmptyPane'
export { MasterDetailSplit } from './MasterDetailSplit'
export { detailPageEdges, isStackPresentation, openMasterDetailItem } from './masterDetail'
export { useLayoutSize } from './useLayoutSize'
export { useMasterDetailSelection } from './useMasterDetailSelection'
