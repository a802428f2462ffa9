/*
 * Holds written homepage content for the cards of two sample members. The entries are partial, so
 * whoever reads them has to cope with absent fields, and with no entry at all for other uids.
 */
import type { CardHomepage } from '../../../src/page-album/homepage/homepage.dto'
import { staticUrl } from '../../base/addresses'

/**
 * Expects the bare name: `lake-dawn` becomes `samples/pictures/lake-dawn.webp` before it is made
 * an address.
 */
const picture = (name: string) => staticUrl(`samples/pictures/${name}.webp`)

/** Homepages of sample members' cards, by uid. */
export const cardPages: Record<number, Partial<CardHomepage>> = {
  1: {
    inquiries: 6,
    profession_tag: '户外领队',
    bio_description: '带队走过四十多条徒步路线，会拍照，也会煮咖啡。',
    main_photo_url: picture('ridges-dusk'),
    industry: '户外运动',
    position: '领队',
    services_description: '周末徒步带队\n新手装备咨询\n团建路线定制',
    people_tags: ['摄影师', '户外装备商', '民宿主'],
    business_service_tags: ['活动策划', '保险'],
    resume_text: '2019 年起组织周末徒步，累计带队 200 余次。',
    experience_cards: [{ image_url: picture('lake-dawn'), title: '千岛湖环线' }, { image_url: picture('snow-peaks'), title: '雪山徒步' }],
  },
  3: {
    inquiries: 15,
    profession_tag: '咖啡店主',
    bio_description: '在街角开一家小店，欢迎来坐坐。',
    industry: '餐饮',
    position: '店主',
    services_description: '咖啡外送、小型聚会包场',
    people_tags: ['烘焙师', '插画师'],
  },
}
