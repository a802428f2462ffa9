/** Replaces all but the last four characters with "*". */
export const maskedPhone = (phone: string) => phone.slice(-4).padStart(phone.length, '*')
