export { groupBy } from '@corvane/shared/records'
