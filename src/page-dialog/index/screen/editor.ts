/** What stands in the composer's editor. */
export interface EditorContents {
  /** one paragraph a line; "<p><br></p>" when empty */
  html: string
  /** every line ends with a line break; faces are left out */
  text: string
}

/** What the editor offers to those who write into it. */
export interface ChatEditor {
  getContents: () => EditorContents
  /** Any HTML: only its text, line breaks and faces are taken. The caret goes to the end. */
  setContents: (html: string) => void
  clear: () => void
  /** At the caret, or where it stood last. */
  insertText: (text: string) => void
  insertFace: (src: string) => void
  focus: () => void
  blur: () => void
  showCaret: () => void
}
