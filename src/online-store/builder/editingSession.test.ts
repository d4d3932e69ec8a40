import { expect, test } from "vitest";
import { toFields } from "../../core/rules/cloudValues";
import { designSampleStore } from "../../store-design/testing/designStore";
import { patchPremiumSectionSettings } from "./editingOperations";
import {
  commitBuilder,
  type EditingSession,
  getSessionBuilder,
  openEditingSession,
  redoStep,
  undoStep,
} from "./editingSession";

const open = () => openEditingSession({ store: { id: "luz" }, config: designSampleStore() });
const write = (session: EditingSession, title: string) =>
  commitBuilder(session, (builder) => patchPremiumSectionSettings(builder, "hero", { title }));
const readTitle = (session: EditingSession) => toFields(getSessionBuilder(session).sections.hero?.settings).title;

test("thirty steps can be undone and done again, until something else is done", () => {
  let session = open();
  for (let step = 1; step <= 31; step++) session = write(session, `Paso ${step}`);
  for (let step = 0; step < 40; step++) session = undoStep(session);
  expect(readTitle(session)).toBe("Paso 1");
  for (let step = 0; step < 5; step++) session = redoStep(session);
  expect(readTitle(session)).toBe("Paso 6");
  session = redoStep(write(session, "Otro camino"));
  expect(readTitle(session)).toBe("Otro camino");
  expect(readTitle(undoStep(session))).toBe("Paso 6");
});

test("what changes nothing is no step: whoever undoes sees something happen", () => {
  const session = write(open(), "Pan del día");
  expect(write(session, "Pan del día")).toBe(session);
  expect(commitBuilder(session, (builder) => builder)).toBe(session);
});
