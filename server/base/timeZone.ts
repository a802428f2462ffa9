/**
 * Members read times that the server formats, and daily limits end at their midnight, so the machine's own time zone
 * doesn't count.
 */
process.env.TZ = process.env.ORVANE_TIMEZONE || 'Asia/Shanghai'
