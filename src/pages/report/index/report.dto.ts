/** The reply of "report". */
export interface ReportForm {
  title: string
  /** what is complained about, in words */
  typeName: string
  reasons: string[]
}
