const surnames = [...'周吴郑王冯陈褚卫蒋沈韩杨朱']
const names = ['一诺', '亦菲']

/** Sample members who are bound to an operator. Nobody can sign in as one of them. */
export const trainees = surnames.flatMap((surname, row) => names.map((name, column) => {
  const index = row * names.length + column
  return { uid: 61 + index, nickname: surname + name, gender: 1 + index % 2 }
}))
