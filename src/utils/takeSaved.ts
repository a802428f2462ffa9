/**
 * Shows in a form what the server has. `saved` is what it had before, or what was sent: fields that the member has changed
 * since keep their value.
 */
export function takeSaved<Fields extends object>(form: Fields, saved: Fields, arrived: Partial<Fields>): void {
  for (const name of Object.keys(arrived) as (keyof Fields)[]) {
    if (Object.is(form[name], saved[name]))
      form[name] = arrived[name]!
    saved[name] = arrived[name]!
  }
}
