/** An emoji that can be part of a text. */
interface ClassicFace {
  pic: string
  name?: string
}

/** A sticker that the member has uploaded. */
export interface MyFace {
  id: number
  /** the path on the server, which is sent as the message */
  attach: string
  /** the picture's address */
  resource: string
}

export interface FaceSets {
  normal: ClassicFace[]
  /** names of animated faces */
  super: string[]
  myface: MyFace[]
}
