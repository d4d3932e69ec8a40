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
import { type Designer, edit, readBuilder } from "./designer";

/** What the owner keeps for any page, and the sections that follow it. */
export const createLibraryHandlers = (designer: Designer) => {
  const editSelected = (change: (sectionId: string) => Parameters<typeof edit>[1]) => {
    const { selectedId } = designer.session.getState();
    if (selectedId) edit(designer, change(selectedId));
  };
  return {
    onSaveReusable: (sectionId: string) => edit(designer, (builder) => savePremiumSectionAsSaved(builder, sectionId)),
    onInsertReusable(savedId: string) {
      const builder = readBuilder(designer);
      const changed = insertPremiumSavedSection(builder, savedId);
      const [selectedId] = listAddedSections(builder, changed);
      edit(designer, () => changed, selectedId ? { selectedId } : {});
    },
    onRemoveReusable: (savedId: string) => edit(designer, (builder) => removePremiumSavedSection(builder, savedId)),
    onPatchReusable: (savedId: string, patch: PremiumSavedSectionChanges) =>
      edit(designer, (builder) => updatePremiumSavedSection(builder, savedId, patch)),
    onUpdateComponentDefinition: (savedId: string, sectionId: string) =>
      edit(designer, (builder) => updatePremiumSavedSectionFromSection(builder, savedId, sectionId)),
    onSyncComponent: (sectionId: string) =>
      edit(designer, (builder) => relinkPremiumSectionToSaved(builder, sectionId)),
    onDetachComponent: (sectionId: string) => edit(designer, (builder) => detachPremiumSection(builder, sectionId)),

    onComponentRegistryChange: (registry: PremiumComponentRegistry) =>
      edit(designer, (builder) => setPremiumComponentRegistry(builder, registry)),
    onInsertGlobalComponent(instance: PremiumComponentInstance, definition: Pick<PremiumComponentDefinition, "name">) {
      const { document, sectionId } = insertPremiumGlobalComponent(readBuilder(designer), instance, definition);
      edit(designer, () => document, { selectedId: sectionId, panel: "design" });
    },
    /** Of the selected section. */
    onGlobalComponentInstanceChange: (instance: PremiumComponentInstance) =>
      editSelected((sectionId) => (builder) => changePremiumGlobalInstance(builder, sectionId, instance)),
    onDetachGlobalComponent(result: { status: string }) {
      if (result.status !== "detached") return;
      const detached = result as PremiumDetachedInstance;
      editSelected((sectionId) => (builder) => detachPremiumGlobalInstance(builder, sectionId, detached));
    },
    onDetachGlobalInstance: (sectionId: string) =>
      edit(designer, (builder) => detachPremiumGlobalInstance(builder, sectionId)),
  };
};
