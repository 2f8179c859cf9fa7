/** The gallery is a page of the browser. */
export const isGalleryOpen = false
