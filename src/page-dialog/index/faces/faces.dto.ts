/** A face that stands within a text. */
export interface ClassicFace {
  pic: string
  name?: string
}

/** A picture that the member keeps to send it again and again. */
export interface MyFace {
  id: number
  /** the stored path, which is sent */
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
