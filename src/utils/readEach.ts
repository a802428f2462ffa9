/** Converts rows one by one. One that can't be read, because of what somebody has written, is left out; the others stay. */
export function readEach<Row, Read>(rows: readonly Row[], read: (row: Row) => Read): Read[] {
  return rows.flatMap((row) => {
    try {
      return [read(row)]
    }
    catch (error) {
      console.warn('A row was left out:', error)
      return []
    }
  })
}
