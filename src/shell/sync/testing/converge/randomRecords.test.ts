/*
 * Two devices write, delete, recover, back up and lose the same records at random, and in the end
 * both and the cloud must hold the same. People's memory of each record goes along with the deeds:
 * which text each device wrote last, and whether somebody has deleted the record or brought it
 * back. After the last meetings every record is judged by that memory, and changes that still wait
 * are added to the faults. The faults are gathered and compared once, so a failure shows them
 * together.
 */
import "fake-indexeddb/auto";
import { beforeAll, expect, test } from "vitest";
import type { SeededChoice } from "../../../../core/runtime/testing/seededChoice";
import { buildApplication, type StartApplication } from "../buildApplication";
import type { Device } from "../device";
import { type Kind, kinds } from "./kinds";
import { KnownRecord } from "./knownRecord";
import type { Lab } from "./lab";
import { changeNetwork } from "./network";
import { openForSeed } from "./openForSeed";

/** `SEEDS=4,5,6 npx vitest run randomRecords` plays other seeds. */
const { SEEDS = "1,4,7" } = process.env;
const STEPS = 25;
const LIMIT_MS = 240_000;

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

/** A record, with what people remember of it. */
class RememberedRecord extends KnownRecord {
  /** True for a record that somebody has deleted or brought back: in the end it can be there, or gone. */
  isLoose = false;
  /**
   * There is one map for each of the two fields, and in it the last text of each device. A new
   * text replaces the older one of the same device.
   */
  private readonly texts = [new Map<Device, string>(), new Map<Device, string>()] as const;

  /**
   * The text is remembered only if the device could write it. A device that doesn't know the
   * record leaves the memory as it was.
   */
  async write(device: Device, field: 0 | 1, text: string): Promise<string> {
    const isWritten = await this.correct(device, field, text);
    if (isWritten) this.texts[field].set(device, text);
    return isWritten ? `writes "${text}" into ${this.kind.fields?.[field]} of ${this.id}` : `doesn't know ${this.id}`;
  }

  /** Notes what went wrong. Where two people have written something, either text can be the last. */
  async judge(): Promise<void> {
    // The comparison comes before the check for loose records, so it is made for those, too; they
    // are merely excused from keeping a text or being there.
    const cloud = await this.compare();
    if (this.isLoose) return;
    for (const [place, texts] of this.texts.entries()) {
      const kept = cloud?.[this.kind.fields?.[place] ?? ""];
      // If one device wrote T3 last and the other T9, the cloud may keep either, but T1 is a
      // fault. A field that nobody wrote isn't judged.
      const written = [...texts.values()];
      if (written.length > 0 && !written.some((text) => text === kept)) {
        this.faults.push(`"${kept}" stays, not "${written.join('" or "')}"`);
      }
    }
    if (!cloud) this.faults.push("It is gone");
  }
}

interface Scene {
  lab: Lab;
  records: readonly RememberedRecord[];
  choose: SeededChoice;
  /**
   * It is empty until somebody makes a backup, and a later backup replaces it. The deeds share one
   * scene, so either device can bring back what the other has saved.
   */
  backup: string;
}

/**
 * Nothing makes a record strict again, so one deletion excuses it until the end of the run.
 */
const letGo = (records: readonly RememberedRecord[]) => {
  for (const record of records) record.isLoose = true;
};

/** What somebody does, and how often in comparison. Each returns what became of it. */
const deeds: [weight: number, deed: (scene: Scene, device: Device, text: string) => Promise<string>][] = [
  [12, ({ records, choose }, device, text) => choose.of(records).write(device, choose.of([0, 1]), text)],
  [
    3,
    async ({ records, choose }, device) => {
      const record = choose.of(records);
      // The record is marked before the attempt, whatever comes of it, so even a deletion that
      // finds nothing excuses it.
      letGo([record]);
      return `deletes ${record.id}: ${await record.remove(device)}`;
    },
  ],
  [2, async (_, { application }) => `takes back a deletion: ${await application.undoDeletion()}`],
  [
    2,
    async ({ records, choose }, { application }) => {
      const record = choose.of(records);
      letGo([record]);
      return `recovers ${record.id}: ${await application.recoverRecord(record.id)}`;
    },
  ],
  [
    1,
    async (scene, { application }) => {
      scene.backup = await application.makeBackup();
      return "makes a backup";
    },
  ],
  [
    2,
    async ({ records, backup }, { application }) => {
      if (!backup) return "has no backup";
      // A backup holds older texts and perhaps records deleted since, so after merging it no
      // record is held to its last text.
      letGo(records);
      await application.mergeBackup(backup);
      return "brings back what was in the backup";
    },
  ],
  [
    1,
    async ({ lab, records }, device) => {
      // Texts that the device hadn't sent may go with its site data, and nobody can tell which, so
      // all records are excused.
      letGo(records);
      await lab.beginAnew(device);
      return "loses its site data, and somebody signs in again";
    },
  ],
  [20, ({ lab, choose }, device) => changeNetwork(lab, device, choose)],
];
/**
 * The weights add up to 43, so a draw changes the network 20 times in 43 and writes a text 12
 * times in 43.
 */
const chances = deeds.flatMap(([weight, deed]) => Array<typeof deed>(weight).fill(deed));

test.each(SEEDS.split(",").map(Number))(
  "both devices and the cloud have the same records in the end, whatever happens: seed %i",
  async (seed) => {
    const { lab, diary, choose } = await openForSeed(startApplication, seed);
    const records = Object.entries<Kind>(kinds).map(([name, kind]) => new RememberedRecord(lab, name, kind));
    const scene: Scene = { lab, records, choose, backup: "" };
    for (const record of records) await record.make(lab.a);
    await lab.meet();
    for (let step = 1; step <= STEPS; step++) {
      const device = scene.choose.of(lab.devices);
      const where = `${device.name}${device.isOnline ? "" : ", without a network,"}`;
      // The number of the step makes each text unique, so a text that stays in the end tells which
      // step wrote it.
      diary.push(`${where} ${await scene.choose.of(chances)(scene, device, `T${step}`)}`);
    }
    // With two meetings, what a device takes over in the first can still reach the other in the
    // second.
    await lab.meet();
    await lab.meet();
    await lab.readAll();
    for (const record of records) await record.judge();
    const faults = records.flatMap((record) => record.faults.map((fault) => `${record.id}: ${fault}`));
    for (const { name, application } of lab.devices) {
      // Changes in conflict may stay, as nobody here decides about them. Anything else that still
      // waits is a fault.
      const waiting = (await application.listWaiting()).filter(({ status }) => status !== "conflict");
      faults.push(...waiting.map(({ entityId, lastError }) => `${name} still keeps ${entityId}: ${lastError}`));
    }
    expect(faults).toEqual([]);
  },
  LIMIT_MS,
);
