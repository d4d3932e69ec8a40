import { hasSameContent } from "../../../../core/rules/fingerprint";
import { isRestoredCopy } from "../../../../local-first/recordStamps";
import type { Device } from "../device";
import type { Kind } from "./kinds";
import type { Lab, Row } from "./lab";

interface Copy {
  place: string;
  row: Row | undefined;
}

/** A record on which people work on both devices. */
export class KnownRecord {
  readonly id: string;
  /** What went wrong with the record. */
  readonly faults: string[] = [];

  constructor(
    readonly lab: Lab,
    name: string,
    readonly kind: Kind,
  ) {
    this.id = `the-${name}`;
  }

  make = ({ application }: Device) => this.kind.make(application, this.id);

  /**
   * Corrects the first field or the second, where the record has any. Returns false where the device doesn't know it.
   */
  async correct({ application }: Device, field: 0 | 1, text: string): Promise<boolean> {
    const { fields, correct } = this.kind;
    return fields !== undefined && (await correct?.(application, this.id, { [fields[field]]: text })) === true;
  }

  remove = async ({ application }: Device) => (await this.kind.remove?.(application, this.id)) !== false;

  /** Returns the record as the device's pages show it. */
  async findOn({ application }: Device): Promise<Row | undefined> {
    const { collection } = this.kind;
    const rows = collection === "imports" ? await application.readImports() : application.getLists()[collection];
    const row = rows.find(({ id }) => id === this.id);
    return row && { ...row };
  }

  async findInCloud(): Promise<Row | undefined> {
    return (await this.lab.readCloud(this.kind.collection)).find(({ id }) => id === this.id);
  }

  /** Lists the copy of each place, except of a device on which a person still has to decide. */
  private async listCopies(): Promise<Copy[]> {
    const copies: Copy[] = [];
    for (const device of this.lab.devices) {
      const row = await this.findOn(device);
      const waiting = await device.application.listWaiting();
      const isUndecided = waiting.some(({ entityId, status }) => entityId === this.id && status === "conflict");
      // A record that came back from a backup is only there, until somebody changes it.
      const isOnlyHere = row !== undefined && isRestoredCopy(row);
      if (!isUndecided && !isOnlyHere) copies.push({ place: device.name, row });
    }
    return copies;
  }

  /** Notes where the record is only a fragment, or differs from the cloud's copy, which is returned. */
  async compare(): Promise<Row | undefined> {
    const { required, fields = [] } = this.kind;
    const cloud = await this.findInCloud();
    const copies = await this.listCopies();
    for (const { place, row } of [{ place: "The cloud", row: cloud }, ...copies]) {
      const missing = row ? required.filter((field) => (row[field] ?? "") === "") : [];
      if (missing.length > 0) this.faults.push(`${place} has a fragment without ${missing.join(", ")}`);
    }
    for (const { place, row } of copies) {
      if (!row !== !cloud)
        this.faults.push(`Only ${row ? place : "the cloud"} has it, and not ${row ? "the cloud" : place}`);
      const changed =
        row && cloud ? [...required, ...fields].filter((name) => !hasSameContent(row[name], cloud[name])) : [];
      this.faults.push(
        ...changed.map((name) => `${place} has ${name} "${row?.[name]}", and the cloud "${cloud?.[name]}"`),
      );
    }
    return cloud;
  }
}
