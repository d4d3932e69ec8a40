const RealDate = Date;

/** A seed lives through the same days whenever the test runs, and a New Year's Eve is among them. */
const OPENING = new RealDate(2026, 11, 30, 15);

/** The time of day in a test where hours pass: it goes on by itself, and jumps when it is told. */
export class Clock {
  private jumpsMs: number;
  private readonly moments = new Set<Promise<unknown>>();

  constructor(startsAt = OPENING) {
    this.jumpsMs = startsAt.getTime() - RealDate.now();
    globalThis.Date = this.createDate();
  }

  async jump(milliseconds: number): Promise<void> {
    while (this.moments.size > 0) await Promise.all(this.moments);
    this.jumpsMs += milliseconds;
  }

  /** No hours pass before this has ended, well or badly. */
  holdFor(work: Promise<unknown>): void {
    const moment: Promise<unknown> = Promise.allSettled([work]).then(() => this.moments.delete(moment));
    this.moments.add(moment);
  }

  /** As `Date` tells it on a device whose own clock is fast, or slow. */
  createDate(getFastMs = () => 0): DateConstructor {
    const now = () => RealDate.now() + this.jumpsMs + getFastMs();
    return new Proxy(RealDate, {
      construct: (date, values) => Reflect.construct(date, values.length > 0 ? values : [now()]),
      get: (date, name) => (name === "now" ? now : Reflect.get(date, name)),
    });
  }

  stop(): void {
    globalThis.Date = RealDate;
  }
}
