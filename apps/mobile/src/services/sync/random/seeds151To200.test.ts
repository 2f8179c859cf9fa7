import { testSeeds } from './seeds'

testSeeds(151, 200)
