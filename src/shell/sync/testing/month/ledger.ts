/** Where the store's money lies, and what it belongs to. The accounts are named as the finances name them. */
const NOTHING = {
  cash: 0,
  card: 0,
  nequi: 0,
  bancolombia: 0,
  /** Money from buyers' doors that lies at the carrier's. */
  collected: 0,
  /** Money in the accounts that isn't the store's own. */
  forCouriers: 0,
  forGuides: 0,
  /** What accounts still begin with, although a year was closed since. */
  outdatedOpenings: 0,
  profit: 0,
  capital: 0,
  /** What the goods on the shelf have cost. */
  stock: 0,
  /** What the drawer should hold. */
  drawer: 0,
};

export type Balances = typeof NOTHING;

/** What a step of the month has changed, and by how much. */
export interface Entry {
  what: string;
  adds: Partial<Balances>;
  /** What of the story stays in the books when the year is closed. It goes on in the next one. */
  staysOpen?: Partial<Balances>;
}

/** The accountant's book: sums of what was written beside each step, and nothing that the application says. */
export class Ledger {
  private entries: (Entry & { story?: object })[] = [];

  /** The last entry of a story says what stays open of it. */
  note(entry: Entry, story: object = {}): void {
    const { cash, card, nequi, bancolombia, collected, ...others } = { ...NOTHING, ...entry.adds };
    const { forCouriers, forGuides, outdatedOpenings, profit, capital } = others;
    const own = cash + card + nequi + bancolombia + collected - forCouriers - forGuides - outdatedOpenings;
    if (own !== profit + capital) throw new Error(`The accountant has made a mistake: ${JSON.stringify(entry)}`);
    this.entries.push({ ...entry, story });
  }

  /** The next year begins with what is on the shelf, in the drawer and at the carrier's, and with what isn't settled. */
  closeYear(): void {
    const { stock, drawer, collected, forCouriers } = this.sum();
    const left = { stock, drawer, collected, forCouriers, capital: collected - forCouriers };
    const lastOfStories = new Map(this.entries.map((entry) => [entry.story, entry]));
    const open = [...lastOfStories.values()].flatMap((entry) =>
      entry.staysOpen ? [{ ...entry, adds: entry.staysOpen }] : [],
    );
    this.entries = [{ what: "What the old year has left", adds: left }, ...open];
  }

  sum(): Balances {
    const sums = { ...NOTHING };
    for (const { adds } of this.entries) {
      for (const [name, amount] of Object.entries(adds) as [keyof Balances, number][]) sums[name] += amount;
    }
    return sums;
  }
}
