/** The site's zone and not the machine's: members read the hours that the server words, and its days begin with theirs. */
process.env.TZ = process.env.ORVANE_TIMEZONE || 'Asia/Shanghai'
