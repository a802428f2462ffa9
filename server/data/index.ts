import type { DeclaredTable } from '../base/declared'
import { Data } from '../base/database'
import { exportsIn } from '../base/exportsIn'

/** Every file here may declare `tables`. The database makes what it lacks of them when the server starts. */
const tables = [...(await exportsIn<DeclaredTable[]>(new URL('.', import.meta.url), 'tables')).values()].flat()

/** Without a folder, everything ends with the process. */
export const openData = (folder?: string) => new Data(tables, folder)
