import { collectionTables } from './collections'
import { complaintTables } from './complaints'
import { conversationTables } from './conversations'
import { creditTables } from './credit'
import { groupTables } from './groups'
import { identityTables } from './identities'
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
  ...complaintTables,
  ...conversationTables,
  ...creditTables,
  ...groupTables,
  ...identityTables,
  ...memberTables,
  ...momentTables,
  ...outboxTables,
  ...relationTables,
  ...sessionTables,
  ...siteTables,
  ...uploadTables,
]
