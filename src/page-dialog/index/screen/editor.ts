/** The content of the composer's editor. */
export interface EditorContents {
  /** one paragraph for each line; "<p><br></p>" when empty */
  html: string
  /** each line ends with a line break; emojis are left out */
  text: string
}

/** The editor's methods for other components. */
export interface ChatEditor {
  getContents: () => EditorContents
  /** Accepts any HTML, but inserts only its text, line breaks and emojis. Moves the caret to the end. */
  setContents: (html: string) => void
  clear: () => void
  /** Inserts at the caret, or at its last position. */
  insertText: (text: string) => void
  insertFace: (src: string) => void
  focus: () => void
  blur: () => void
  showCaret: () => void
}
