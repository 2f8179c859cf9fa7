import { testRenames } from './renames'

testRenames(1, 15)
