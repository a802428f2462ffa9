import { exportsIn } from '../base/exportsIn'
import type { Server } from '../base/services'

/** milliseconds */
const JOB_INTERVAL = 10_000

const jobs = await exportsIn<(server: Server) => void>(new URL('.', import.meta.url), 'work')

/** Runs the scheduled jobs: each file here exports its `work`, which runs in one transaction. */
export function startJobs(server: Server) {
  setInterval(() => jobs.forEach((work, name) => void server.data.inBackground(`The job "${name}"`, () => work(server))), JOB_INTERVAL)
}
