import { testSeeds } from './seeds'

testSeeds(51, 100)
