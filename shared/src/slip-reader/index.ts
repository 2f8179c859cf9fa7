export * from './models'
export * from './picture'
export * from './readSlip'
export * from './readText'
