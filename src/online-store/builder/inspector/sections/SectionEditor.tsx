/*
 * Picks the editor for a section by its type and gives it one bundle of props. The callbacks bound
 * here add the section's id, so the editors below send plain settings without saying which section
 * they belong to. Types with no `case` of their own get a form described by `sectionForms`,
 * followed by a warning if the section has a fault.
 */
import { memo, useCallback } from "react";
import type { PremiumBuilderSection } from "../../../../store-design/builderSection";
import type { PremiumBreakpoint } from "../../../../store-design/designSystem/recipes";
import { findPremiumSectionFault } from "../../guidance/sectionFaults";
import { Note } from "../InspectorParts";
import type { PremiumBuilderInspectorProps } from "../inspectorProps";
import { BenefitsEditor, FormEditor, QuestionsEditor } from "./itemEditors";
import { LayoutEditor } from "./LayoutEditor";
import { ProductCollection } from "./ProductCollection";
import { SectionFields } from "./SectionFields";
import type { SectionEditing } from "./sectionEditing";
import { sectionForms } from "./sectionForms";

interface SectionEditorProps
  extends Pick<
    PremiumBuilderInspectorProps,
    | "catalog"
    | "mediaStoreId"
    | "onSectionSettingsPatch"
    | "onOpenImageEditor"
    | "onDetachGlobalInstance"
    | "onDeviceMode"
  > {
  deviceMode: PremiumBreakpoint;
  section: PremiumBuilderSection;
}

/** Edits the contents of one section. `memo` redraws it only when the section itself changes. */
export const SectionEditor = memo(function SectionEditor({ section, ...props }: SectionEditorProps) {
  const { onSectionSettingsPatch, onOpenImageEditor } = props;
  // Stays the same function between redraws while the section's id and the parent's handler stay
  // the same. `ValueControl` compares its props, so a new function on each redraw would defeat its
  // `memo`.
  const onChange = useCallback(
    (settings: object) => onSectionSettingsPatch(section.id, settings),
    [onSectionSettingsPatch, section.id],
  );
  const openImageEditor = useCallback(() => onOpenImageEditor?.(section.id), [onOpenImageEditor, section.id]);
  // `section` is left out because its type is still the full union here. It is added inside each
  // `case`, where the switch has narrowed it to the type the editor expects.
  const editing = {
    onChange,
    onOpenImageEditor: openImageEditor,
    mediaStoreId: props.mediaStoreId ?? "",
    catalog: props.catalog,
  } satisfies Omit<SectionEditing, "section">;

  switch (section.type) {
    case "layout":
      return (
        <LayoutEditor
          {...editing}
          section={section}
          deviceMode={props.deviceMode}
          onDeviceMode={props.onDeviceMode}
          onDetach={() => props.onDetachGlobalInstance?.(section.id)}
        />
      );
    case "featuredProducts":
    case "catalog":
      return <ProductCollection {...editing} section={section} />;
    case "benefits":
      return <BenefitsEditor {...editing} section={section} />;
    case "faq":
      return <QuestionsEditor {...editing} section={section} />;
    case "newsletter":
      return <FormEditor {...editing} section={section} />;
    // A new section type without a `case` above lands here and needs an entry in `sectionForms`.
    default: {
      const fault = findPremiumSectionFault(section);
      return (
        <>
          <SectionFields form={sectionForms[section.type]} editing={{ ...editing, section }} />
          {fault && <Note isWarning>{fault}</Note>}
        </>
      );
    }
  }
});
