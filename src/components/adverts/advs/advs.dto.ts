/** One advert of a slot. */
export interface AdSlotItem {
  /** "pic" and "carousel" are a picture, "adview" is one of the phone's own adverts; anything else is rich text */
  type: string
  /** the rich text, or the number of the phone's advert */
  content: string
  pic: string
  /** what a tap on the picture opens */
  url: string
}

/** Reply of "advs": what the site shows in which place. */
export interface AdSlotConfig {
  releasedate: number
  maintop: AdSlotItem[]
  splash: AdSlotItem[]
  discovery: AdSlotItem[]
  dialog: AdSlotItem[]
  group: AdSlotItem[]
  vips: AdSlotItem[]
  payment: AdSlotItem[]
  /** where members apply for the roles that earn commissions */
  commission: AdSlotItem[]
  moment: AdSlotItem[]
  /** within the feeds */
  pengyouquan: AdSlotItem[]
}
