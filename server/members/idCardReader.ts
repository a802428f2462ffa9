/** Stands in for the service that reads documents: what the next photo of a member says. */
export class IdCardReader extends Map<number, { name: string, idcard: string }> {}
