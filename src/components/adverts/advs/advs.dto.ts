/** One advert of a slot. */
export interface AdSlotItem {
  /** "pic" and "carousel" are a picture, "adview" is an advert of the phone's own ad service; anything else is rich text */
  type: string
  /** the rich text, or the id of the advert in the phone's ad service */
  content: string
  pic: string
  /** what a tap on the picture opens */
  url: string
}

/** Reply of "advs": the adverts of each place in the app. */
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
