/** All but the last four characters as stars. */
export const maskedPhone = (phone: string) => phone.slice(-4).padStart(phone.length, '*')
