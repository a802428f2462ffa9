/*
 * Answers three GET routes from the fictitious town. Each reads a point from its query with
 * `pointOf` and replies with `noPoint` if there is none; otherwise the town supplies regions and
 * places, or `drawMap` a picture.
 */
import { Hono } from 'hono'
import { cors } from 'hono/cors'
import { distance, type Coordinates, coordinatesOf } from '../base/coordinates'
import { drawMap } from './drawing'
import { nearestLandmark, placesNear, searchPlaces, type TownPlace } from './town'

const MAX_PLACES = 20

const pointOf = (given = '') => coordinatesOf(...given.split(',') as [string, string])

/**
 * Expects places in their final order, since it cuts off all after the twentieth. Converts km to
 * metres.
 */
const toReply = (places: TownPlace[], point: Coordinates) => places.slice(0, MAX_PLACES).map(place => ({
  title: place.title,
  address: place.address,
  location: { lat: place.lat, lng: place.lng },
  _distance: Math.round(distance(point, place) * 1000),
}))

/**
 * The HTTP status stays 200; callers have to look at `status` in the body.
 */
const noPoint = { status: 310, message: '请求参数信息有误' }

/** Stands in for the external map service: geocoding, place search and static maps. */
export const mapService = () => new Hono()
  .use(cors({ origin: '*' }))
  .get('/geocoder/v1/', (c) => {
    const point = pointOf(c.req.query('location'))
    if (!point)
      return c.json(noPoint)
    const { province, city, district } = nearestLandmark(point)
    const places = placesNear(point)
    const pois = c.req.query('get_poi') === '1' ? toReply(places, point) : undefined
    return c.json({ status: 0, result: { address: places[0]!.address, ad_info: { province, city, district }, pois } })
  })
  .get('/place/v1/search', (c) => {
    // Takes the first two numbers of "nearby(30.25,120.15,1000,1)"; the radius is ignored.
    const point = pointOf(/^nearby\(([^,]+,[^,]+)/.exec(c.req.query('boundary') ?? '')?.[1])
    return c.json(point ? { status: 0, data: toReply(searchPlaces(c.req.query('keyword') ?? '', point), point) } : noPoint)
  })
  .get('/staticmap/v2/', (c) => {
    const center = pointOf(c.req.query('center'))
    // Limits both sides to 50–1280: "5000*20" becomes 1280 by 50. Without a "*" the height stays
    // 0, which is refused below.
    const [width = 0, height = 0] = (c.req.query('size') ?? '').split('*').map(length => Math.min(Math.max(Math.round(Number(length)) || 0, 50), 1280))
    // A missing, unreadable or zero zoom becomes 16; others are limited to 3–18.
    const zoom = Math.min(Math.max(Math.round(Number(c.req.query('zoom'))) || 16, 3), 18)
    return center && height ? c.body(drawMap({ center, zoom, width, height }), 200, { 'content-type': 'image/svg+xml', 'cache-control': 'max-age=3600' }) : c.json(noPoint)
  })
