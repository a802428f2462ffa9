import type { Server } from '../base/services'
import { UnusedUploads } from '../site/unusedUploads'

export const work = ({ data, use }: Server) => use(UnusedUploads).removeWhenDue(data)
