const isOnThisMachine = ['localhost', '127.0.0.1', '[::1]'].includes(location.hostname)

export const isGalleryOpen = isOnThisMachine && location.hash === '#/gallery'
