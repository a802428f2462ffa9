/** The reply of "report". */
export interface ReportForm {
  title: string
  /** kind of the reported content, such as "用户" */
  typeName: string
  reasons: string[]
}
