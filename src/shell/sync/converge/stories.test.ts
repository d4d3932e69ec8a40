import "fake-indexeddb/auto";
import { beforeAll, expect, onTestFinished } from "vitest";
import { UNDO_MS } from "../../../local-first/deleteWithUndo";
import { buildApplication, type StartApplication } from "../testing/buildApplication";
import type { Device } from "../testing/device";
import { findDivergence, listCopies } from "./compare";
import { findOnDevice, type Kind, kinds } from "./kinds";
import { Lab } from "./lab";
import { tell } from "./openFaults";

/** Whatever people do to a record on two devices, both and the cloud end with the same, whole one. */

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

const ID = "r1";

/** One record of a kind, which both devices know. */
class Scene {
  private constructor(
    readonly lab: Lab,
    readonly kind: Kind,
  ) {}

  static async open(kind: Kind, { isKnown = true } = {}): Promise<Scene> {
    const lab = await Lab.open(startApplication);
    onTestFinished(() => lab.close());
    const scene = new Scene(lab, kind);
    if (isKnown) {
      await scene.make(lab.a);
      await lab.meet();
    }
    return scene;
  }

  make = ({ application }: Device) => this.kind.make(application, ID);

  /** The first field, or the second, where there are any. */
  async correct({ application }: Device, field: 0 | 1, text: string): Promise<void> {
    const { fields, correct } = this.kind;
    if (fields) expect(await correct?.(application, ID, { [fields[field]]: text })).toBe(true);
  }

  /** Once it can't be taken back any more. */
  async remove(device: Device): Promise<void> {
    await this.kind.remove?.(device.application, ID);
    await this.lab.clock.jump(UNDO_MS + 1_000);
    if (device.isOnline) await this.lab.send(device);
  }

  /** Formatting a store leaves its imports there. */
  async format(device: Device): Promise<void> {
    expect(await device.application.formatStore()).toContain("Tienda formateada");
    if (this.kind.collection === "imports") await this.remove(device);
  }

  async expectSame(...texts: string[]): Promise<void> {
    const copies = await listCopies(this.lab, this.kind, ID);
    expect(findDivergence(copies, this.kind)).toEqual([]);
    const [{ row }] = copies;
    expect(this.kind.fields?.map((field) => row?.[field]).slice(0, texts.length)).toEqual(texts);
  }

  async expectGone(): Promise<void> {
    expect((await listCopies(this.lab, this.kind, ID)).filter(({ row }) => row)).toEqual([]);
  }
}

const isEditable = ({ fields }: Kind) => fields !== undefined;
const isDeletable = ({ remove }: Kind) => remove !== undefined;

/** Tells the same of every kind to which it can happen. */
function tellOfEach(what: string, canHappen: (kind: Kind) => boolean, play: (kind: Kind) => Promise<void>): void {
  for (const [name, kind] of Object.entries(kinds)) if (canHappen(kind)) tell(`${name}: ${what}`, () => play(kind));
}

tellOfEach(
  "an edit without a network, and a deletion elsewhere",
  (kind) => isEditable(kind) && isDeletable(kind),
  async (kind) => {
    const scene = await Scene.open(kind);
    const { a, b } = scene.lab;
    a.setOnline(false);
    await scene.correct(a, 0, "Uno");
    await scene.remove(b);
    await scene.lab.meet();
    await scene.expectSame();
  },
);

tellOfEach("an edit without a network, while the store is formatted", isEditable, async (kind) => {
  const scene = await Scene.open(kind);
  const { a, b } = scene.lab;
  a.setOnline(false);
  await scene.correct(a, 0, "Uno");
  await scene.format(b);
  await scene.lab.meet();
  await scene.lab.readAll();
  await scene.expectSame();
});

tellOfEach("two devices change different fields, the one that is offline first", isEditable, async (kind) => {
  const scene = await Scene.open(kind);
  const { a, b } = scene.lab;
  a.setOnline(false);
  await scene.correct(a, 0, "Uno");
  await scene.lab.clock.jump(60_000);
  await scene.correct(b, 1, "Dos");
  await scene.lab.send(b);
  await scene.lab.meet();
  await scene.expectSame("Uno", "Dos");
});

tellOfEach("two devices change different fields, the one that is offline last", isEditable, async (kind) => {
  const scene = await Scene.open(kind);
  const { a, b } = scene.lab;
  a.setOnline(false);
  await scene.correct(b, 1, "Dos");
  await scene.lab.send(b);
  await scene.lab.clock.jump(60_000);
  await scene.correct(a, 0, "Uno");
  await scene.lab.meet();
  await scene.expectSame("Uno", "Dos");
});

tellOfEach(
  "recovered from the device's history, and edited",
  (kind) => isEditable(kind) && isDeletable(kind) && kind.collection !== "imports",
  async (kind) => {
    const scene = await Scene.open(kind);
    const { a, b } = scene.lab;
    await scene.remove(b);
    await scene.lab.meet();
    await scene.lab.readAll();
    expect(await a.application.recoverRecord(ID)).toBe(true);
    await scene.correct(a, 0, "Uno");
    await scene.lab.meet();
    await scene.expectSame("Uno");
  },
);

tellOfEach("back from a backup on both devices, and edited on both", isEditable, async (kind) => {
  const scene = await Scene.open(kind);
  const { a, b } = scene.lab;
  const backup = await a.application.makeBackup();
  await scene.format(b);
  await scene.lab.meet();
  await scene.lab.readAll();
  for (const device of [a, b]) await device.application.mergeBackup(backup);
  await scene.correct(a, 0, "Uno");
  await scene.lab.clock.jump(1_000);
  await scene.correct(b, 1, "Dos");
  await scene.lab.meet();
  await scene.expectSame("Uno", "Dos");
});

tellOfEach(
  "a correction stays that was made elsewhere before a lost answer makes this device send again",
  isEditable,
  async (kind) => {
    const scene = await Scene.open(kind);
    const { a, b } = scene.lab;
    await scene.correct(a, 0, "Uno");
    await scene.lab.sendUnheard(a);
    await scene.lab.readAll([b]);
    expect((await findOnDevice(b.application, kind, ID))?.[kind.fields?.[0] ?? ""]).toBe("Uno");
    expect(await a.application.listWaiting()).toHaveLength(1);
    await scene.lab.clock.jump(60_000);
    await scene.correct(b, 0, "Tres");
    await scene.lab.send(b);
    await scene.lab.meet();
    await scene.expectSame("Tres");
  },
);

tellOfEach(
  "made and edited without a network, and deleted after the first sending failed",
  isDeletable,
  async (kind) => {
    const scene = await Scene.open(kind, { isKnown: false });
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
);

tellOfEach(
  "the screen keeps an edit that waits while the cloud is read, and shows the other's afterwards",
  isEditable,
  async (kind) => {
    const scene = await Scene.open(kind);
    const { a, b } = scene.lab;
    await scene.correct(b, 1, "Dos");
    await scene.lab.send(b);
    await scene.correct(a, 0, "Uno");
    await scene.lab.hear(a);
    expect((await findOnDevice(a.application, kind, ID))?.[kind.fields?.[0] ?? ""]).toBe("Uno");
    await scene.lab.meet();
    await scene.expectSame("Uno", "Dos");
  },
);
