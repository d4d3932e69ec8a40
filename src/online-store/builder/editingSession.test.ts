/*
 * Plays short editing stories on a session and checks what can be undone, what counts as unsaved
 * and what the owner is told. A session is a plain value: each operation takes one and returns the
 * next, so calls can be nested and an earlier session can be used again as a starting point. Where
 * an operation has nothing to do, the tests expect the very same object back.
 */
import { expect, test } from "vitest";
import { toFields } from "../../core/rules/cloudValues";
import { changePremiumBuilder } from "../../store-design/editing/documentChanges";
import { createPremiumBuilderPage } from "../../store-design/editing/pages";
import { publishPremiumBuilder } from "../../store-design/editing/publication";
import { designSampleStore } from "../../store-design/testing/designStore";
import { patchPremiumSectionSettings } from "./editingOperations";
import {
  commitBrand,
  commitBuilder,
  commitDraft,
  describeStatus,
  type EditingSession,
  getDraftToSave,
  getSessionBuilder,
  isDraftChanged,
  joinSteps,
  lookAt,
  openEditingSession,
  previewPage,
  redoStep,
  selectOnCanvas,
  togglePreview,
  undoStep,
} from "./editingSession";

const open = () => openEditingSession({ store: { id: "luz" }, config: designSampleStore() });
/**
 * Each call with a new title is one step, so the tests count steps by counting calls.
 */
const write = (session: EditingSession, title: string) =>
  commitBuilder(session, (builder) => patchPremiumSectionSettings(builder, "hero", { title }));
const readTitle = (session: EditingSession) => toFields(getSessionBuilder(session).sections.hero?.settings).title;
const readStatus = ({ draft }: EditingSession) => draft.builder?.publish.status;

test("thirty steps can be undone and done again, until something else is done", () => {
  let session = open();
  // One step more than is kept. The oldest is dropped, so the 40 attempts to undo stop after 30,
  // at 31 - 30 = "Paso 1", and the other ten do nothing.
  for (let step = 1; step <= 31; step++) session = write(session, `Paso ${step}`);
  for (let step = 0; step < 40; step++) session = undoStep(session);
  expect(readTitle(session)).toBe("Paso 1");
  for (let step = 0; step < 5; step++) session = redoStep(session);
  expect(readTitle(session)).toBe("Paso 6");
  // The new title discards the steps that could be done again, so this redo has no effect. Undoing
  // then leads to "Paso 6", where the new path began.
  session = redoStep(write(session, "Otro camino"));
  expect(readTitle(session)).toBe("Otro camino");
  expect(readTitle(undoStep(session))).toBe("Paso 6");
});

test("who looks at another page or screen between two steps can still take them back and do them again", () => {
  // Changes the page and the screen together, because a step treats them differently: it returns
  // to the page where it was made but leaves the screen as the owner has it now.
  const look = (session: EditingSession, activePageId: string) =>
    lookAt(session, (builder) => ({ ...builder, activePageId, deviceMode: "mobile" }));
  const opened = open();
  expect(isDraftChanged(look(opened, "about"))).toBe(false);
  expect(look(opened, "about").undoable).toEqual([]);

  const undone = undoStep(look(write(opened, "Pan del día"), "about"));
  expect(getSessionBuilder(undone)).toMatchObject({ activePageId: "home", deviceMode: "mobile" });
  expect(isDraftChanged(undone)).toBe(false);
  // The same draft must always give the same object, since screens compare what they are given.
  expect(getSessionBuilder(undone)).toBe(getSessionBuilder(undone));
  // Looking at another page after an undo must not discard the step that can be done again.
  const redone = redoStep(look(undone, "products"));
  expect(readTitle(redone)).toBe("Pan del día");
  expect(getSessionBuilder(redone)).toMatchObject({ activePageId: "home", deviceMode: "mobile" });

  // Adding a page also opens it, so doing the step again has to lead to the new page and not to
  // the one that was open before.
  const added = commitBuilder(opened, (builder) => createPremiumBuilderPage(builder, { title: "Bodas" }));
  expect(getSessionBuilder(redoStep(undoStep(added))).activePageId).toBe("Bodas");
});

test("what changes nothing is no step: whoever undoes sees something happen", () => {
  const session = write(open(), "Pan del día");
  expect(write(session, "Pan del día")).toBe(session);
  expect(commitBuilder(session, (builder) => builder)).toBe(session);

  // Setting the hero's picture also sets the brand's cover. Committing those same cover values
  // through the brand must therefore find nothing left to change.
  const picture = { path: "premiumStores/luz/brand/cover/a.webp", url: "https://fotos.example/a.webp", width: 1_600 };
  const pictured = commitBuilder(session, (builder) =>
    patchPremiumSectionSettings(builder, "hero", { imageUrl: picture.url, imageAsset: picture }),
  );
  const { coverAsset, coverImageUrl } = pictured.draft.brand;
  expect(coverImageUrl).toBe(picture.url);
  expect(commitBrand(pictured, { coverAsset, coverImageUrl })).toBe(pictured);
  expect(commitBrand(pictured, { slogan: "De siempre" }).undoable).toHaveLength(pictured.undoable.length + 1);
  const renamed = commitBrand(open(), { name: "El Rincón" });
  // The brand comes from another session, so the values decide and not the object. With the old
  // name back, the design counts as published again.
  const taken = commitBrand(renamed, open().draft.brand);
  expect([open(), renamed, taken].map(readStatus)).toEqual(["published", "draft", "published"]);
});

test.each([
  { name: "published", config: designSampleStore() },
  { name: "new", config: {} },
])("a title that was typed and taken back leaves a $name design as it was saved, and no step", ({ config }) => {
  const opened = openEditingSession({ store: { id: "luz" }, config });
  const typed = write(write(opened, "Pan"), "Pan del día");
  // Joins all that was done since the opened session into one step. Three titles were written, but
  // the last equals the first, so not even one step remains.
  const back = joinSteps(write(typed, String(readTitle(opened))), opened);
  expect(isDraftChanged(back)).toBe(false);
  expect(getDraftToSave(back)).toEqual(opened.draft);
  expect(back.undoable).toEqual([]);

  const undone = undoStep(write(typed, "Pan de ayer"));
  // Two steps remain from before, and "Pan de ayer" was undone. Writing "Torta" would normally
  // discard it for good, but the joined writing ends where it began, so "Pan de ayer" can still be
  // done again.
  const again = joinSteps(write(write(undone, "Torta"), "Pan del día"), undone);
  expect([readTitle(again), isDraftChanged(again), again.undoable.length]).toEqual(["Pan del día", true, 2]);
  expect(readTitle(redoStep(again))).toBe("Pan de ayer");
});

test("who goes back to what was published since leaves it published, by a step or from the history", () => {
  // Replaces only the saved draft with a published one. The session's own draft and its steps
  // still date from before the publication, and going back to them must not look like unsaved
  // work.
  const publish = (session: EditingSession) => {
    const { builder } = publishPremiumBuilder(getSessionBuilder(session));
    return { ...session, savedDraft: { ...session.draft, builder } };
  };
  const written = publish(write(open(), "Pan del día"));
  const opened = publish(open());
  // An empty change gives a builder with the contents of the published one, as a restore from the
  // history might bring back.
  const older = changePremiumBuilder(getSessionBuilder(opened), {});
  const undone = undoStep(write(written, "Torta"));
  const redone = redoStep(undoStep(written));
  const restored = commitDraft(opened, (draft) => ({ ...draft, builder: older }));
  expect([undone, redone, restored].map(isDraftChanged)).toEqual([false, false, false]);
});

test("the line below the title says what is looked at, then what was done, then whether it is saved", () => {
  const changed = write(open(), "Pan del día");
  // The notice hides the unsaved changes until the next edit removes it. A preview only covers it,
  // so it shows again when the preview is closed.
  const noted = { ...changed, notice: "Historial local del dispositivo limpiado." };
  const previewed = togglePreview(noted);
  expect(
    [open(), changed, noted, write(noted, "Pan"), previewed, previewPage(noted, "about"), togglePreview(previewed)].map(
      describeStatus,
    ),
  ).toEqual([
    "Guardado en borrador local",
    "Cambios sin guardar",
    "Historial local del dispositivo limpiado.",
    "Cambios sin guardar",
    "Vista privada: /",
    "Vista privada: /nosotros",
    "Historial local del dispositivo limpiado.",
  ]);
});

test("a press on a section leaves the simple mode, and one beside all sections doesn't", () => {
  expect(selectOnCanvas(open(), "faq")).toMatchObject({ selectedId: "faq", experienceMode: "pro", panel: "design" });
  // An empty id means that no section was hit: it clears the selection and leaves the mode alone.
  expect(selectOnCanvas(open(), "")).toMatchObject({ selectedId: "", experienceMode: "simple" });
});
