import { allowanceTables } from './allowances'
import { callTables } from './calls'
import { collectionTables } from './collections'
import { complaintTables } from './complaints'
import { contactTables } from './contacts'
import { conversationTables } from './conversations'
import { cooperationTables } from './cooperation'
import { creditTables } from './credit'
import { cuteNumberTables } from './cuteNumbers'
import { faceTables } from './faces'
import { forwardTables } from './forwards'
import { groupTables } from './groups'
import { identityTables } from './identities'
import { labelTables } from './labels'
import { linkPageTables } from './linkPages'
import { memberTables } from './members'
import { momentTables } from './moments'
import { nearbyTables } from './nearby'
import { outboxTables } from '../base/waitingEvents'
import { redpacketTables } from './redpackets'
import { relationTables } from './relations'
import { sessionTables } from './sessions'
import { shortVideoTables } from './shortVideos'
import { siteTables } from './site'
import { uploadTables } from './uploads'
import { withdrawalTables } from './withdrawals'

/** One line for each subsystem. The database makes what it lacks of these tables when the server starts. */
export const declaredTables = [
  ...allowanceTables,
  ...callTables,
  ...collectionTables,
  ...complaintTables,
  ...contactTables,
  ...conversationTables,
  ...cooperationTables,
  ...creditTables,
  ...cuteNumberTables,
  ...faceTables,
  ...forwardTables,
  ...groupTables,
  ...identityTables,
  ...labelTables,
  ...linkPageTables,
  ...memberTables,
  ...momentTables,
  ...nearbyTables,
  ...outboxTables,
  ...redpacketTables,
  ...relationTables,
  ...sessionTables,
  ...shortVideoTables,
  ...siteTables,
  ...uploadTables,
  ...withdrawalTables,
]
