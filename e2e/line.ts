import { type AddressInfo, connect, createServer, type Socket } from 'node:net'
import { Transform } from 'node:stream'

/** How long a piece of this size takes on the line, which carries one after the other. */
const carry = (bytesPerSecond: () => number) => new Transform({
  transform(bytes: Buffer, _, done) {
    setTimeout(() => done(null, bytes), bytes.length / bytesPerSecond() * 1000)
  },
})

/**
 * The way from the phones to a server. Connections die on it as they do in lifts and behind some carriers: they take
 * bytes and never answer, and nobody closes them.
 */
export class Line {
  url = ''
  /** no reception: new connections die as well */
  isDead = false
  bytesPerSecond = Infinity
  private readonly ends: [phone: Socket, server: Socket][] = []
  private readonly proxy = createServer(phone => this.carry(phone))

  private readonly server: string

  constructor(server: string) {
    this.server = server
  }

  async open(port = 0): Promise<void> {
    await new Promise<void>(resolve => this.proxy.listen(port, '127.0.0.1', resolve))
    this.url = `http://127.0.0.1:${(this.proxy.address() as AddressInfo).port}`
  }

  private carry(phone: Socket) {
    const server = connect(Number(new URL(this.server).port), '127.0.0.1')
    this.ends.push([phone, server])
    phone.on('error', () => server.destroy()).on('close', () => server.destroy())
    server.on('error', () => phone.destroy())
    phone.pipe(carry(() => this.bytesPerSecond)).pipe(server)
    server.pipe(carry(() => this.bytesPerSecond)).pipe(phone)
    if (this.isDead)
      this.swallow()
  }

  /** Lets all present connections die. New ones work. */
  swallow() {
    for (const end of this.ends.flat())
      end.unpipe().resume()
  }

  close() {
    this.ends.flat().forEach(end => end.destroy())
    this.proxy.close()
  }
}
