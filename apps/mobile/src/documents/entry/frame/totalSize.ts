/** Of the total, which is read out to the customer, and of what stays open of it. */
export const TOTAL_SIZE = 20
