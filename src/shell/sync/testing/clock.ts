const RealDate = Date;

/** The time of day in a test where hours pass: it goes on by itself, and jumps when it is told. */
export class Clock {
  private jumpsMs = 0;

  constructor() {
    globalThis.Date = this.createDate();
  }

  jump(milliseconds: number): void {
    this.jumpsMs += milliseconds;
  }

  /** As `Date` tells it on a device whose own clock is fast, or slow. */
  createDate(fastMs = 0): DateConstructor {
    const now = () => RealDate.now() + this.jumpsMs + fastMs;
    return new Proxy(RealDate, {
      construct: (date, values) => Reflect.construct(date, values.length > 0 ? values : [now()]),
      get: (date, name) => (name === "now" ? now : Reflect.get(date, name)),
    });
  }

  stop(): void {
    globalThis.Date = RealDate;
  }
}
