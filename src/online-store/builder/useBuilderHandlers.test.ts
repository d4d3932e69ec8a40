/*
 * Drives the designer's handlers as its interface would, then checks what they leave in the
 * editing session and what they hand to onSave. Each test gets its own session from openDesigner;
 * the handlers write to that store, and the tests look at it through getState or read. onSave is a
 * mock, so its last call shows the configuration that would have been stored. Notices and labels
 * are compared word for word, so rewording one in the designer means changing it here too.
 */
import { expect, test, vi } from "vitest";
import { createStore } from "zustand/vanilla";
import type { StorefrontCatalog } from "../../catalog/snapshot/storefrontCatalog";
import { toFields } from "../../core/rules/cloudValues";
import { createPremiumComponentInstance } from "../../store-design/componentInstances";
import type { PremiumStoreConfig } from "../../store-design/storeConfig";
import { designSampleStore } from "../../store-design/testing/designStore";
import { describeStatus, getDraftToSave, getSessionBuilder, openEditingSession, undoStep } from "./editingSession";
import { resumeSteps } from "./keptSteps";
import { createBuilderHandlers } from "./useBuilderHandlers";

const store = { id: "luz", name: "Luz del Sur" };

/**
 * Opens a session on the given configuration with the real handlers around it. Only the session
 * starts from `config`; the props hold the sample store in each case. Since a call shares no
 * session with another, `openDesigner().read()` serves the tests as an untouched design to compare
 * with.
 */
function openDesigner(config: object = designSampleStore()) {
  const session = createStore(() => openEditingSession({ store, config }));
  // Returning true tells the handlers that the settings took the design. The test about missing
  // room turns this to false.
  const onSave = vi.fn((_config: PremiumStoreConfig) => true);
  const props = { catalog: {} as StorefrontCatalog, store, premiumStoreConfig: designSampleStore(), previewUrl: "" };
  const getProps = () => ({ ...props, onSave, onClose: () => {}, onOpenQuorviMenu: () => {} });
  const handlers = createBuilderHandlers({ session, getProps });
  return { session, handlers, onSave, read: () => getSessionBuilder(session.getState()) };
}

test("publishing hands the store over open, with its library, and leaves the draft and the way back as they were", () => {
  const { session, handlers, onSave, read } = openDesigner({ ...designSampleStore(), published: false, noindex: true });
  handlers.onSectionSettingsPatch("hero", { title: "Navidad" });
  handlers.onPublish();
  expect(session.getState().isReviewOpen).toBe(true);
  handlers.onConfirmPublish();
  const [config] = onSave.mock.lastCall ?? [];
  expect(config).toMatchObject({ enabled: true, published: true, noindex: false });
  expect(config?.builder?.publish.status).toBe("published");
  expect(config?.builder?.blocks.savedSections).toHaveLength(1);
  // Two statuses exist side by side: the configuration handed over is published, while the session
  // goes on with a draft.
  expect(read().publish.status).toBe("draft");
  // One undo brings back the old hero, which shows that publishing added no step of its own after
  // the title change.
  handlers.onUndo();
  expect(read().sections.hero).toEqual(openDesigner().read().sections.hero);
  expect(session.getState().restorePoints.map(({ label }) => label)).toEqual(["Publicado", "Estado inicial"]);
});

test("who publishes and comes back can still undo, and the store stays open", () => {
  const { handlers, onSave } = openDesigner({ ...designSampleStore(), published: false, noindex: true });
  handlers.onSectionSettingsPatch("hero", { title: "Navidad" });
  handlers.onPublish();
  handlers.onConfirmPublish();
  handlers.onLeave();
  // The round trip through JSON gives new objects, as when a configuration is stored and read
  // again. resumeSteps therefore has to recognise the design by its contents and not by identity.
  const config = JSON.parse(JSON.stringify(onSave.mock.lastCall?.[0]));
  const undone = undoStep(resumeSteps(openEditingSession({ store, config })));
  expect(getSessionBuilder(undone).sections.hero).toEqual(openDesigner().read().sections.hero);
  // Undoing takes back the design but not the opening of the store: published stays true and
  // noindex false, although the builder is a draft.
  expect(getDraftToSave(undone)).toMatchObject({
    published: true,
    noindex: false,
    builder: { publish: { status: "draft" } },
  });

  // Kept steps are resumed only if both the store and its configuration match. Here the store's id
  // differs, and below the configuration does; in both cases the session comes back as the same
  // object.
  const other = openEditingSession({ store: { ...store, id: "sol" }, config });
  expect(resumeSteps(other)).toBe(other);
  const changedElsewhere = openEditingSession({ store, config: designSampleStore() });
  expect(resumeSteps(changedElsewhere)).toBe(changedElsewhere);
});

test("saving publishes nothing, also after an undo that led back to an earlier publication", () => {
  const { session, handlers, onSave } = openDesigner();
  handlers.onSave();
  expect(onSave.mock.lastCall?.[0]).toEqual(session.getState().savedDraft);
  handlers.onSectionSettingsPatch("hero", { title: "Navidad" });
  handlers.onPublish();
  handlers.onConfirmPublish();
  // The state that this returns to must not bring a published status into the next save.
  handlers.onUndo();
  handlers.onSave();
  expect(onSave.mock.lastCall?.[0].builder?.publish.status).toBe("draft");
});

test("a design that the settings have no room for isn't called saved", () => {
  const { session, handlers, onSave } = openDesigner();
  onSave.mockReturnValue(false);
  handlers.onSectionSettingsPatch("hero", { title: "Navidad" });
  handlers.onSave();
  expect(describeStatus(session.getState())).toBe("Cambios sin guardar");
  // The refused design is still kept as a restore point, so a failed save doesn't leave the work
  // without a copy.
  expect(session.getState().restorePoints[0]).toMatchObject({ label: "Cambios sin guardar", source: "manual" });
});

test("going back to where one is already is no step, and what was undone isn't told any more", () => {
  const { session, handlers } = openDesigner();
  const [start] = session.getState().restorePoints;
  // The session opens with one restore point that equals the current design, so restoring it
  // changes nothing and must not add an undo step.
  handlers.onRestore(start?.id ?? "");
  expect(session.getState().undoable).toHaveLength(0);
  handlers.onSectionSettingsPatch("hero", { title: "Navidad" });
  handlers.onRestore(start?.id ?? "");
  expect(describeStatus(session.getState())).toBe("Punto restaurado al borrador local.");
  handlers.onUndo();
  expect(describeStatus(session.getState())).toBe("Cambios sin guardar");
});

test("who goes back to an earlier design finds their unsaved work among the others, once", () => {
  const { session, handlers, read } = openDesigner();
  const write = (title: string) => handlers.onSectionSettingsPatch("hero", { title });
  const listPoints = () => session.getState().restorePoints;
  // Eleven named points and "Estado inicial" make 12. Restoring then adds the unsaved work, yet
  // the list expected below still has 12 entries: "Día 1" gives way, as the oldest after the
  // initial state, which stays.
  for (let day = 1; day <= 11; day++) {
    write(`Día ${day}`);
    handlers.onCreateRestorePoint(`Día ${day}`);
  }
  write("Una hora de trabajo");
  handlers.onRestore(listPoints().at(-1)?.id ?? "");
  expect(read().sections.hero).toEqual(openDesigner().read().sections.hero);
  const kept = listPoints();
  expect(kept.map(({ label }) => label)).toEqual([
    "Cambios sin guardar",
    ...[11, 10, 9, 8, 7, 6, 5, 4, 3, 2].map((day) => `Día ${day}`),
    "Estado inicial",
  ]);
  // Goes through the points from the oldest to the newest and so ends on the unsaved work. Each
  // design left behind is already in the list, so no point is added and the list remains the same
  // object.
  for (const { id } of kept.toReversed()) handlers.onRestore(id);
  expect(listPoints()).toBe(kept);
  expect(read().sections.hero?.settings).toMatchObject({ title: "Una hora de trabajo" });
});

test("a template that was only looked at leaves the draft, the way back and what was selected as they were", () => {
  const { session, handlers } = openDesigner();
  handlers.onSelect("faq");
  const before = session.getState();
  handlers.onPreviewTemplate("boutique-premium");
  handlers.onTogglePreview();
  expect(session.getState()).toEqual(before);
});

test("who hides a section that other pages show as well is told where else it is gone", () => {
  const { session, handlers } = openDesigner();
  handlers.onSectionToggle("contact");
  expect(session.getState().notice).toBe("También queda oculta en: Contacto.");
  handlers.onSectionToggle("contact");
  expect(session.getState().notice).toBe("");
  // The notice stays empty for the hero because no other page shows it, unlike the contact
  // section.
  handlers.onSectionToggle("hero");
  expect(session.getState().notice).toBe("");
});

test("a store that lacks something isn't published, and says what it lacks", () => {
  const { session, handlers, onSave } = openDesigner();
  handlers.onPagePatch("about", { visible: false });
  handlers.onPublish();
  expect(session.getState()).toMatchObject({
    isReviewOpen: false,
    notice: "Falta completar: Paginas principales preparadas",
  });
  expect(onSave).not.toHaveBeenCalled();
});

test("whoever leaves without saving finds their work among the restore points", () => {
  const { session, handlers } = openDesigner();
  // Nothing has changed yet, so leaving adds no point to the initial one. Only the second
  // departure, after an edit, has work to keep.
  handlers.onLeave();
  expect(session.getState().restorePoints).toHaveLength(1);
  handlers.onSectionSettingsPatch("hero", { title: "Una hora de trabajo" });
  handlers.onLeave();
  const [kept] = session.getState().restorePoints;
  expect(kept).toMatchObject({ label: "Cambios sin guardar", source: "manual" });
  expect(kept?.snapshot.builder?.sections.hero?.settings).toMatchObject({ title: "Una hora de trabajo" });
});

test("a section whose global component is gone is detached with the layout that it shows", () => {
  const { handlers, read } = openDesigner();
  // The instance refers to "perdido", which is never added to the store's components, so detaching
  // can't take the layout from there. The layoutTree is read before detaching to compare it with
  // what the section keeps.
  const componentInstance = createPremiumComponentInstance({ id: "perdido", name: "Perdido" });
  handlers.onSectionSettingsPatch("values", { componentInstance });
  const { layoutTree } = toFields(read().sections.values?.settings);
  handlers.onDetachGlobalInstance("values");
  expect(read().sections.values?.settings).toMatchObject({
    layoutTree,
    componentInstance: { status: "detached", sourceComponentId: "perdido" },
  });
});

test("a picture has to be there before it is framed, and the frame is one step", () => {
  const { session, handlers, read } = openDesigner();
  handlers.onOpenImageEditor("faq");
  expect(session.getState()).toMatchObject({
    framedSectionId: "",
    selectedId: "faq",
    notice: "Sube o pega una imagen antes de abrir el editor de recorte.",
  });
  handlers.onOpenImageEditor("hero");
  handlers.onApplyFraming({ imageCrop: { aspectRatio: "16:9" } });
  expect(session.getState()).toMatchObject({ framedSectionId: "", notice: "Encuadre de imagen aplicado al borrador." });
  expect(read().sections.hero?.settings).toMatchObject({ imageCrop: { aspectRatio: "16:9" } });
  // A single undo empties the list of steps: opening the image editor added none, and applying the
  // frame added one.
  handlers.onUndo();
  expect(session.getState().undoable).toHaveLength(0);
});

test("a full shelf of saved sections says which one it gave away, and one that is gone can't be renamed unseen", () => {
  const { session, handlers, read } = openDesigner();
  const readNotice = () => session.getState().notice;
  const [first] = read().blocks.savedSections;
  // The sample store already has one saved section, so counting from 2 to 12 adds eleven and fills
  // the 12 places. Saving "faq" is then the thirteenth and pushes out `first`, whose id the rename
  // below no longer finds.
  for (let count = 2; count <= 12; count++) handlers.onSaveReusable("hero");
  expect(readNotice()).toBe("«Portada principal» está en Mis componentes.");
  handlers.onSaveReusable("faq");
  expect(readNotice()).toContain(`Salió la más antigua, «${first?.label}»: solo caben 12.`);
  handlers.onPatchReusable(first?.id ?? "", { label: "Ayuda" });
  expect(readNotice()).toBe("Esa sección ya no está en Mis componentes.");
  handlers.onSaveReusable("header");
  expect(readNotice()).toBe("Esa sección no se puede guardar en Mis componentes.");
});
