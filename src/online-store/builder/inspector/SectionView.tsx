/*
 * Lays out everything that can be edited on one section, from its name and actions to its
 * contents. Each part gets the values and handlers it needs, and edits go out through those
 * handlers and return as a new section in the props. Several parts are memoized, so they are
 * handed single values instead of the whole builder where possible. Some cards depend on the
 * section: the one for saved sections needs a component reference, and the link places appear only
 * for three types.
 */
import { memo } from "react";
import { getPremiumSectionLabel, type PremiumBuilderSection } from "../../../store-design/builderSection";
import { premiumSectionTypeLabels } from "../../../store-design/sectionTypes";
import { PremiumField, PremiumTextInput } from "../controls/fields";
import { PanelHead } from "../controls/panelParts";
import { PremiumBuilderDeviceViewPanel } from "../panels/PremiumBuilderDeviceViewPanel";
import { CheckRow, Note } from "./InspectorParts";
import type { PremiumBuilderInspectorProps } from "./inspectorProps";
import { QuickPresets } from "./QuickPresets";
import { SavedSectionCard } from "./SavedSectionCard";
import { SectionActions } from "./SectionActions";
import { SectionReview } from "./SectionReview";
import { LinkPlaces } from "./sections/LinkPlaces";
import { SectionEditor } from "./sections/SectionEditor";

interface SectionViewProps extends PremiumBuilderInspectorProps {
  section: PremiumBuilderSection;
}

/**
 * The section is taken out of the props, so the props spread further down don't carry it along.
 * The caller sets the section's id as key, so selecting another section mounts all of this anew.
 */
export function SectionView({ section, ...props }: SectionViewProps) {
  const { builder, onSectionPatch, onSectionToggle } = props;
  // The componentRef is missing on a section that didn't come from a saved one. When it is there,
  // its definitionId is looked up among the saved sections, because the reference can outlive the
  // definition.
  const { id, type, label, locked, visible, componentRef } = section;
  // A section can exist in the document without being in the sectionIds of a page. It can still be
  // edited here, but a warning tells the owner that no page has it. One page that lists it is
  // enough to drop the warning.
  const isListed = builder.pages.some(({ sectionIds }) => sectionIds.includes(id));
  return (
    <div
      data-premium-builder-inspector={type}
      data-premium-builder-advanced-inspector="true"
      className="flex min-w-0 flex-col gap-4"
    >
      <SectionHead
        id={id}
        type={type}
        label={label}
        locked={locked}
        visible={visible}
        onSectionPatch={onSectionPatch}
        onSectionToggle={onSectionToggle}
      />
      <SectionActions
        sectionId={id}
        isLocked={locked}
        isVisible={visible}
        onSectionToggle={onSectionToggle}
        onSectionMove={props.onSectionMove}
        onSectionDuplicate={props.onSectionDuplicate}
        onSectionRemove={props.onSectionRemove}
      />
      {!isListed && <Note isWarning>Ninguna página tiene esta sección. Tráela de vuelta desde «Insertar».</Note>}
      <SectionReview section={section} builder={builder} />
      <QuickPresets
        sectionId={id}
        type={type}
        onSectionSettingsPatch={props.onSectionSettingsPatch}
        onResponsivePatch={props.onResponsivePatch}
      />
      <PremiumBuilderDeviceViewPanel
        builder={builder}
        section={section}
        onDeviceMode={props.onDeviceMode}
        onResponsivePatch={props.onResponsivePatch}
      />
      {componentRef && (
        <SavedSectionCard
          {...props}
          sectionId={id}
          componentRef={componentRef}
          isSaved={builder.blocks.savedSections.some((saved) => saved.id === componentRef.definitionId)}
        />
      )}
      {["button", "link", "layout"].includes(type) && <LinkPlaces builder={builder} />}
      {/* A click on the section's texts on the canvas scrolls here. */}
      <div data-premium-builder-inspector-focus="content" className="flex scroll-my-4 flex-col gap-3">
        <SectionEditor
          deviceMode={props.builder.deviceMode}
          onDeviceMode={props.onDeviceMode}
          section={section}
          catalog={props.catalog}
          mediaStoreId={props.mediaStoreId}
          onSectionSettingsPatch={props.onSectionSettingsPatch}
          onOpenImageEditor={props.onOpenImageEditor}
          onDetachGlobalInstance={props.onDetachGlobalInstance}
        />
      </div>
    </div>
  );
}

/**
 * Takes single fields instead of the section object, so an edit to the section's settings leaves
 * these props equal and memo can skip the head.
 */
interface SectionHeadProps
  extends Pick<PremiumBuilderSection, "id" | "type" | "label" | "locked" | "visible">,
    Pick<PremiumBuilderInspectorProps, "onSectionPatch" | "onSectionToggle"> {}

/**
 * The rest of the props is gathered again under the name section, because getPremiumSectionLabel
 * takes the fields as one object.
 */
const SectionHead = memo(function SectionHead({ onSectionPatch, onSectionToggle, ...section }: SectionHeadProps) {
  // The input shows the stored label as it is, not the title's computed one. An emptied name
  // therefore stays empty while typing, with the name of the type as placeholder.
  const { id, type, label, locked, visible } = section;
  return (
    <>
      <PanelHead eyebrow="Editando" title={getPremiumSectionLabel(section)} />
      <PremiumField label="Nombre de esta seccion">
        <PremiumTextInput
          value={label}
          placeholder={premiumSectionTypeLabels[type]}
          onChange={({ target }) => onSectionPatch(id, { label: target.value })}
        />
      </PremiumField>
      {!locked && <CheckRow label="Visible" checked={visible} onChange={() => onSectionToggle(id)} />}
    </>
  );
});
