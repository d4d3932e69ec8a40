import "fake-indexeddb/auto";
import { beforeAll, expect, test } from "vitest";
import { UNDO_MS } from "../../../../local-first/deleteWithUndo";
import { buildApplication, type StartApplication } from "../buildApplication";
import { CONFIRMATION, type Device } from "../device";
import { type Kind, kinds } from "./kinds";
import { KnownRecord } from "./knownRecord";
import { Lab, LIMIT_MS } from "./lab";

/** Whatever people do to a record on two devices, both and the cloud end with the same, whole one. */

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

/** One record of each kind, to all of which the same happens. */
class Scene {
  constructor(
    readonly lab: Lab,
    readonly records: readonly KnownRecord[],
  ) {}

  async make(device: Device): Promise<void> {
    for (const record of this.records) await record.make(device);
  }

  async correct(device: Device, field: 0 | 1, text: string): Promise<void> {
    for (const record of this.records) {
      const isKnown = await record.correct(device, field, text);
      if (!isKnown && record.kind.fields) record.faults.push(`${device.name} has nothing that could be corrected`);
    }
  }

  /** Deletes the records, and waits until that can't be taken back any more. */
  async remove(device: Device, records = this.records): Promise<void> {
    for (const record of records) await record.remove(device);
    await this.lab.clock.jump(UNDO_MS + 1_000);
    if (device.isOnline) await this.lab.send(device);
  }

  /** Formatting a store leaves its imports there. */
  async format(device: Device): Promise<void> {
    expect(await device.application.formatStore()).toContain("Tienda formateada");
    const imports = this.records.filter(({ kind }) => kind.collection === "imports");
    await this.remove(device, imports);
  }

  async expectShown(device: Device, text: string): Promise<void> {
    for (const record of this.records) {
      const shown = (await record.findOn(device))?.[record.kind.fields?.[0] ?? ""];
      if (shown !== text) record.faults.push(`${device.name} shows "${shown}", not "${text}"`);
    }
  }

  /** Expects the same records everywhere, with these texts in their two fields. */
  async expectSame(...texts: string[]): Promise<void> {
    for (const record of this.records) {
      const cloud = await record.compare();
      for (const [place, text] of texts.entries()) {
        const kept = cloud?.[record.kind.fields?.[place] ?? ""];
        if (kept !== text) record.faults.push(`"${kept}" stays, not "${text}"`);
      }
    }
  }

  async expectGone(): Promise<void> {
    for (const record of this.records) if (await record.compare()) record.faults.push("It is still there");
  }
}

interface Story {
  what: string;
  canHappen(kind: Kind): boolean;
  /** Plays the story. Both devices know the records by then, unless the story begins with them. */
  play(scene: Scene): Promise<void>;
  isNew?: boolean;
  /** True where the answer to a single change is lost: each kind then has devices of its own. */
  isApart?: boolean;
}

const isEditable = ({ fields }: Kind) => fields !== undefined;
const isDeletable = ({ remove }: Kind) => remove !== undefined;

const stories: Story[] = [
  {
    what: "an edit without a network, and a deletion elsewhere",
    canHappen: (kind) => isEditable(kind) && isDeletable(kind),
    async play(scene) {
      const { a, b } = scene.lab;
      a.setOnline(false);
      await scene.correct(a, 0, "Uno");
      await scene.remove(b);
      await scene.lab.meet();
      await scene.expectSame();
    },
  },
  {
    what: "an edit without a network, while the store is formatted",
    canHappen: isEditable,
    async play(scene) {
      const { a, b } = scene.lab;
      a.setOnline(false);
      await scene.correct(a, 0, "Uno");
      await scene.format(b);
      await scene.lab.meet();
      await scene.lab.readAll();
      await scene.expectSame();
    },
  },
  {
    what: "two devices change different fields, the one that is offline first",
    canHappen: isEditable,
    async play(scene) {
      const { a, b } = scene.lab;
      a.setOnline(false);
      await scene.correct(a, 0, "Uno");
      await scene.lab.clock.jump(MINUTE_MS);
      await scene.correct(b, 1, "Dos");
      await scene.lab.send(b);
      await scene.lab.meet();
      await scene.expectSame("Uno", "Dos");
    },
  },
  {
    what: "two devices change different fields, the one that is offline last",
    canHappen: isEditable,
    async play(scene) {
      const { a, b } = scene.lab;
      a.setOnline(false);
      await scene.correct(b, 1, "Dos");
      await scene.lab.send(b);
      await scene.lab.clock.jump(MINUTE_MS);
      await scene.correct(a, 0, "Uno");
      await scene.lab.meet();
      await scene.expectSame("Uno", "Dos");
    },
  },
  {
    what: "recovered from the device's history, and edited",
    canHappen: (kind) => isEditable(kind) && isDeletable(kind) && kind.collection !== "imports",
    async play(scene) {
      const { a, b } = scene.lab;
      await scene.remove(b);
      await scene.lab.meet();
      await scene.lab.readAll();
      for (const { id } of scene.records) expect(await a.application.recoverRecord(id)).toBe(true);
      await scene.correct(a, 0, "Uno");
      await scene.lab.meet();
      await scene.expectSame("Uno");
    },
  },
  {
    what: "back from a backup on both devices, and edited on both",
    canHappen: isEditable,
    async play(scene) {
      const { a, b } = scene.lab;
      const backup = await a.application.makeBackup();
      await scene.format(b);
      await scene.lab.meet();
      await scene.lab.readAll();
      for (const { application } of scene.lab.devices) await application.mergeBackup(backup);
      await scene.correct(a, 0, "Uno");
      await scene.lab.clock.jump(MINUTE_MS);
      await scene.correct(b, 1, "Dos");
      await scene.lab.meet();
      await scene.expectSame("Uno", "Dos");
    },
  },
  {
    what: "the screen keeps an edit that waits while the cloud is read, and shows the other's afterwards",
    canHappen: isEditable,
    async play(scene) {
      const { a, b } = scene.lab;
      await scene.correct(b, 1, "Dos");
      await scene.lab.send(b);
      await scene.correct(a, 0, "Uno");
      await scene.lab.hear(a);
      await scene.expectShown(a, "Uno");
      await scene.lab.meet();
      await scene.expectSame("Uno", "Dos");
    },
  },
  {
    what: "brought back and corrected elsewhere, before a lost answer makes this device delete it again",
    canHappen: (kind) => isEditable(kind) && isDeletable(kind) && kind.collection !== "imports",
    isApart: true,
    async play(scene) {
      const { lab, records } = scene;
      for (const record of records) await record.remove(lab.a);
      await lab.clock.jump(UNDO_MS);
      expect(await lab.a.untilAnswerLost(0, lab.a.application.finishDeletions, CONFIRMATION)).toBe(true);
      lab.a.setOnline(false);
      await lab.restart(lab.a);
      await lab.readAll([lab.b]);
      for (const { id } of records) expect(await lab.b.application.recoverRecord(id)).toBe(true);
      await scene.correct(lab.b, 0, "Uno");
      await lab.send(lab.b);
      await lab.meet();
      await lab.readAll();
      await scene.expectSame("Uno");
    },
  },
  {
    what: "made and edited without a network, and deleted after the first sending failed",
    canHappen: isDeletable,
    isNew: true,
    isApart: true,
    async play(scene) {
      const { a } = scene.lab;
      a.setOnline(false);
      await scene.make(a);
      await scene.correct(a, 0, "Uno");
      await scene.correct(a, 1, "Dos");
      a.setOnline(true);
      await a.untilAnswerLost(4, () => a.application.synchronise());
      a.setOnline(false);
      await scene.lab.restart(a);
      await scene.remove(a);
      await scene.lab.meet();
      await scene.lab.meet();
      await scene.expectGone();
    },
  },
];

const MINUTE_MS = 60_000;
const known = new Map<string, Kind>(Object.entries(kinds));

/** Returns what went wrong, by kind. */
async function playStory({ isNew, play }: Story, names: readonly string[]): Promise<Record<string, string[]>> {
  const lab = await Lab.open(startApplication);
  try {
    const records = names.map((name) => new KnownRecord(lab, name, known.get(name) as Kind));
    const scene = new Scene(lab, records);
    if (!isNew) await scene.make(lab.a);
    await lab.meet();
    await play(scene);
    return Object.fromEntries(names.map((name, place) => [name, records[place]?.faults ?? []]));
  } finally {
    await lab.close();
  }
}

for (const story of stories) {
  const names = [...known].filter(([, kind]) => story.canHappen(kind)).map(([name]) => name);
  let playing: ReturnType<typeof playStory> | undefined;
  for (const name of names) {
    test(
      `${name}: ${story.what}`,
      async () => {
        playing = story.isApart ? playStory(story, [name]) : (playing ?? playStory(story, names));
        expect((await playing)[name]).toEqual([]);
      },
      LIMIT_MS,
    );
  }
}
