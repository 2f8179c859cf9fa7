/** Says what a camera button does, and chooses its icon. */
export const PRODUCT_CAMERA_LABEL_BARCODE = '扫条码'
