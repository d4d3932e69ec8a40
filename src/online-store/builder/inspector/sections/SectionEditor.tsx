import { memo, useCallback } from "react";
import type { PremiumBuilderSection } from "../../../../store-design/builderSection";
import { LONGEST_CODE } from "../../../../store-design/customCode";
import { sanitizePremiumPublicHref } from "../../../../store-design/publicBuilder";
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
    "catalog" | "mediaStoreId" | "onSectionSettingsPatch" | "onOpenImageEditor" | "onDetachGlobalInstance"
  > {
  section: PremiumBuilderSection;
}

/** The contents of one section. Drawn anew only when the section itself changes. */
export const SectionEditor = memo(function SectionEditor({ section, ...props }: SectionEditorProps) {
  const { onSectionSettingsPatch } = props;
  const onChange = useCallback(
    (settings: object) => onSectionSettingsPatch(section.id, settings),
    [onSectionSettingsPatch, section.id],
  );
  const editing = {
    onChange,
    onOpenImageEditor: () => props.onOpenImageEditor?.(section.id),
    mediaStoreId: props.mediaStoreId ?? "",
    catalog: props.catalog,
  } satisfies Omit<SectionEditing, "section">;

  switch (section.type) {
    case "layout":
      return (
        <LayoutEditor {...editing} section={section} onDetach={() => props.onDetachGlobalInstance?.(section.id)} />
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
    default:
      return (
        <>
          <SectionFields form={sectionForms[section.type]} editing={{ ...editing, section }} />
          {findFault(section) && <Note isWarning>{findFault(section)}</Note>}
        </>
      );
  }
});

/** What visitors won't get as its owner wrote it. */
function findFault({ type, settings }: PremiumBuilderSection): string | undefined {
  if ((type === "button" || type === "link") && !sanitizePremiumPublicHref(settings.href)) {
    return "El enlace no se publicara hasta tener un destino HTTPS o un ancla valida.";
  }
  if (type === "programmableWidget" && settings.code.length >= LONGEST_CODE) {
    return "La función se cortó en 24.000 caracteres. Acórtala para que funcione completa.";
  }
  return undefined;
}
