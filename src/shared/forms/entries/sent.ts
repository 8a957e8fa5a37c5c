import { newKey } from './place'

/** Goes with every request that creates something; the service knows by it what it had. */
export class Sent {
  constructor(
    readonly form_key: string,
    readonly form_sent: number,
  ) {}

  /** For what goes out at once, without a form. */
  static once(): Sent {
    return new Sent(newKey(), Date.now())
  }

  /** For one of several things that the entry makes: a file, a day. */
  part(id: unknown): Sent {
    return new Sent(`${this.form_key} ${String(id)}`, this.form_sent)
  }
}
