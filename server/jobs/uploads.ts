/*
 * Gets `UploadCleanup` through `use` and passes it the database.
 */
import type { Server } from '../base/services'
import { UploadCleanup } from '../site/unusedUploads'

export const work = ({ data, use }: Server) => use(UploadCleanup).removeWhenDue(data)
