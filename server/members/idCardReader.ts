/**
 * Stands in for the service that reads ID cards from photos. Maps uids to what it will read on the member's next photo.
 */
export class IdCardReader extends Map<number, { name: string, idcard: string }> {}
