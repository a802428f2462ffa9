/** Credit is traded in multiples of this amount, and prices are shown for it. */
export const CREDIT_LOT = 100
