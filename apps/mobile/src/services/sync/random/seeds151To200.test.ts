import { testSeeds } from './seeds'

testSeeds(151, 200)
// Its server is put back to a backup after a late sale of removed goods.
testSeeds(1122, 1122)
