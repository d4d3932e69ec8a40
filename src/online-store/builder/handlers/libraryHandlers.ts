/*
 * Lets the owner keep sections for use on any page, insert and change them, and tie a section to
 * its saved one or free it again. Components from the registry are handled beside them, as
 * instances with their own operations. Changes to the design go through `edit`, while messages and
 * some selections are set on the session afterwards. Where an operation doesn't report what it
 * did, the handler finds out by comparing the design before and after, so the order of reading and
 * editing matters.
 */
import type { PremiumComponentInstance, PremiumDetachedInstance } from "../../../store-design/componentInstances";
import type { PremiumComponentDefinition, PremiumComponentRegistry } from "../../../store-design/components";
import {
  detachPremiumSection,
  insertPremiumSavedSection,
  type PremiumSavedSectionChanges,
  relinkPremiumSectionToSaved,
  removePremiumSavedSection,
  savePremiumSectionAsSaved,
  updatePremiumSavedSection,
  updatePremiumSavedSectionFromSection,
} from "../../../store-design/editing/savedSections";
import {
  changePremiumGlobalInstance,
  detachPremiumGlobalInstance,
  insertPremiumGlobalComponent,
  listAddedSections,
  setPremiumComponentRegistry,
} from "../editingOperations";
import { refusesFunction } from "./codeHandlers";
import { type Designer, edit, readBuilder } from "./designer";

/** Handlers for what the owner keeps for use on any page, and for the sections that follow it. */
export const createLibraryHandlers = (designer: Designer) => {
  // `change` takes the section id first and returns the actual change, so the selection is read at
  // the moment of the call. With nothing selected, nothing is edited.
  const editSelected = (change: (sectionId: string) => Parameters<typeof edit>[1]) => {
    const { selectedId } = designer.session.getState();
    if (selectedId) edit(designer, change(selectedId));
  };
  // A function and not a value, because `onSaveReusable` needs the list both before and after its
  // edit.
  const readSaved = () => readBuilder(designer).blocks.savedSections;
  /** An undo may have removed the saved section while its name was typed. */
  const editSaved = (savedId: string, change: Parameters<typeof edit>[1]) => {
    // Looked up before the edit. Afterwards, a section that was just removed on request would be
    // reported as missing.
    const isThere = readSaved().some(({ id }) => id === savedId);
    edit(designer, change, isThere ? {} : { notice: "Esa sección ya no está en Mis componentes." });
  };
  return {
    onSaveReusable(sectionId: string) {
      // Must be read before the edit, as it is the only record of what was there and of what fell
      // out.
      const before = readSaved();
      edit(designer, (builder) => savePremiumSectionAsSaved(builder, sectionId));
      const [saved, ...others] = readSaved();
      // A newly saved section stands first. If the first entry is an object that was in the list
      // before, or the list is empty, nothing was saved.
      if (!saved || before.includes(saved)) {
        return designer.session.setState({ notice: "Esa sección no se puede guardar en Mis componentes." });
      }
      // `others` is the new list without its first entry. Going from two entries to three leaves
      // two others, and 2 > 2 is false, so nothing was lost. Staying at three leaves two others,
      // and 3 > 2 means the last of the old list had to go; its length is then also the number
      // that fits.
      const dropped = before.length > others.length && before.at(-1);
      const lost = dropped ? ` Salió la más antigua, «${dropped.label}»: solo caben ${before.length}.` : "";
      designer.session.setState({ notice: `«${saved.label}» está en Mis componentes.${lost}` });
    },
    onInsertReusable(savedId: string) {
      const builder = readBuilder(designer);
      // Asked before anything changes. A saved section that is gone has no type, so it passes here
      // and `editSaved` tells the owner about it.
      if (refusesFunction(designer, builder.blocks.savedSections.find(({ id }) => id === savedId)?.type)) return;
      // Worked out ahead of the edit, since the new section's id only shows by comparing both
      // designs. The edit then puts in exactly this result.
      const changed = insertPremiumSavedSection(builder, savedId);
      const [selectedId] = listAddedSections(builder, changed);
      editSaved(savedId, () => changed);
      // If nothing was added, the selection stays where it was.
      if (selectedId) designer.session.setState({ selectedId });
    },
    onRemoveReusable: (savedId: string) => editSaved(savedId, (builder) => removePremiumSavedSection(builder, savedId)),
    onPatchReusable: (savedId: string, patch: PremiumSavedSectionChanges) =>
      editSaved(savedId, (builder) => updatePremiumSavedSection(builder, savedId, patch)),
    onUpdateComponentDefinition: (savedId: string, sectionId: string) =>
      edit(designer, (builder) => updatePremiumSavedSectionFromSection(builder, savedId, sectionId)),
    onSyncComponent: (sectionId: string) =>
      edit(designer, (builder) => relinkPremiumSectionToSaved(builder, sectionId)),
    onDetachComponent: (sectionId: string) => edit(designer, (builder) => detachPremiumSection(builder, sectionId)),

    onComponentRegistryChange: (registry: PremiumComponentRegistry) =>
      edit(designer, (builder) => setPremiumComponentRegistry(builder, registry)),
    onInsertGlobalComponent(instance: PremiumComponentInstance, definition: Pick<PremiumComponentDefinition, "name">) {
      // The operation runs first because it decides the id that the same edit has to select.
      const { document, sectionId } = insertPremiumGlobalComponent(readBuilder(designer), instance, definition);
      edit(designer, () => document, { selectedId: sectionId, panel: "design" });
    },
    /** Changes the component's use in the selected section. */
    onGlobalComponentInstanceChange: (instance: PremiumComponentInstance) =>
      editSelected((sectionId) => (builder) => changePremiumGlobalInstance(builder, sectionId, instance)),
    onDetachGlobalComponent(result: { status: string }) {
      // Only this status makes the cast below valid. With another one the design stays untouched.
      if (result.status !== "detached") return;
      const detached = result as PremiumDetachedInstance;
      editSelected((sectionId) => (builder) => detachPremiumGlobalInstance(builder, sectionId, detached));
    },
    // Works on the section that is named, not on the selected one, and has no detached result to
    // hand over.
    onDetachGlobalInstance: (sectionId: string) =>
      edit(designer, (builder) => detachPremiumGlobalInstance(builder, sectionId)),
  };
};
