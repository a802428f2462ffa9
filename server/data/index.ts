import { collectionTables } from './collections'
import { conversationTables } from './conversations'
import { creditTables } from './credit'
import { groupTables } from './groups'
import { memberTables } from './members'
import { momentTables } from './moments'
import { outboxTables } from './outbox'
import { relationTables } from './relations'
import { sessionTables } from './sessions'
import { siteTables } from './site'
import { uploadTables } from './uploads'

/** One line for each subsystem. The database makes what it lacks of these tables when the server starts. */
export const declaredTables = [
  ...collectionTables,
  ...conversationTables,
  ...creditTables,
  ...groupTables,
  ...memberTables,
  ...momentTables,
  ...outboxTables,
  ...relationTables,
  ...sessionTables,
  ...siteTables,
  ...uploadTables,
]
