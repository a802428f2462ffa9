import type { Server } from '../base/services'
import { exportsIn } from '../base/exportsIn'

const JOB_INTERVAL = 10_000

const jobs = await exportsIn<(server: Server) => void>(new URL('.', import.meta.url), 'work')

/** What the server does by itself, again and again: each file here exports its `work`, which is one transaction. */
export function startJobs(server: Server) {
  setInterval(() => jobs.forEach((work, name) => void server.data.inBackground(`The job "${name}"`, () => work(server))), JOB_INTERVAL)
}
