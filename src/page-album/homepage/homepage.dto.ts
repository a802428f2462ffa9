/** A member's business card. */
export interface CardHomepage {
  title?: string
  views: number
  connections: number
  inquiries: number
  nickname: string
  profession_tag: string
  slogan: string
  bio_description: string
  avatar_url: string
  main_photo_url: string
  address: string
  industry: string
  position: string
  /** with "*" in it when the viewer may not call */
  phone_number: string
  services_description: string
  people_tags: string[]
  business_service_tags: string[]
  resume_text: string
  experience_cards: { image_url: string, title: string }[]
  is_followed: boolean
}
