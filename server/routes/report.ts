/*
 * Serves the complaint form and files the complaint. Both handlers need a signed-in member, and
 * the moderation code works out the reported subject from the call.
 */
import type { ReportForm } from '../../src/pages/report/index/report.dto'
import { report, reportedSubject, reportReasons } from '../moderation/reports'
import type { Routes } from '../routing'
import { signedIn, success } from '../routing'

export const routes: Routes = {
  report(call): ReportForm {
    // Called only for its refusal, so that a visitor gets the sign-in prompt instead of the form.
    signedIn(call)
    const { name } = reportedSubject(call)
    return { title: `投诉${name}`, typeName: name, reasons: reportReasons }
  },

  'report/post'(call) {
    report(call, signedIn(call).uid)
    return success('投诉已提交，我们会尽快处理')
  },
}
