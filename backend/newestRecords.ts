import type { PlainRecord } from "./firestore/values";
import type { RunStep } from "./functionCall";
import { readText } from "./plainData";
import type { RowPlace } from "./rowPages";
import type { StorePlace } from "./storePlace";

const PAGE_ROWS = 250;

/** Reads a store's records from the newest on, until there are enough. Each page is a step of its own. */
export class NewestRecords {
  readonly records: PlainRecord[] = [];
  /** All records that haven't been read yet are from before this time. Empty once there are none left. */
  readTo = "9999";
  private last: RowPlace | undefined;

  constructor(
    private readonly step: RunStep,
    private readonly place: StorePlace,
    private readonly collection: string,
    /** The field with the time, which every record has. */
    private readonly newestBy: string,
  ) {}

  async readOn(): Promise<void> {
    const { collection, newestBy, last: after } = this;
    const { ownerUid, storeId } = this.place;
    const page = await this.step((call) =>
      call.accountDocuments(ownerUid).findPage(collection, { storeId }, { newestBy, after, limit: PAGE_ROWS }),
    );
    this.records.push(...page.map(([id, record]) => ({ ...record, id })));
    const [key, record] = page.at(-1) ?? ["", {}];
    this.last = { key, time: readText(record, newestBy) };
    this.readTo = page.length < PAGE_ROWS ? "" : readText(record, newestBy);
  }
}
