import { conversationTables } from './conversations'
import { groupTables } from './groups'
import { memberTables } from './members'
import { outboxTables } from './outbox'
import { sessionTables } from './sessions'
import { siteTables } from './site'
import { uploadTables } from './uploads'

/** One line for each subsystem. The database makes what it lacks of these tables when the server starts. */
export const declaredTables = [
  ...conversationTables,
  ...groupTables,
  ...memberTables,
  ...outboxTables,
  ...sessionTables,
  ...siteTables,
  ...uploadTables,
]
