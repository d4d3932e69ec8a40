import { findPremiumSection } from "../../../store-design/documentPages";
import { GlobalStyles } from "./GlobalStyles";
import type { PremiumBuilderInspectorProps } from "./inspectorProps";
import { PageSeo } from "./PageSeo";
import { SectionView } from "./SectionView";

/**
 * What is selected in the designer, and how it is changed: a section, the search texts of the page, or the look of the whole
 * store. It keeps nothing itself, and shows each value as the document has taken it.
 */
export function PremiumBuilderInspector(props: PremiumBuilderInspectorProps) {
  const { builder, selectedId } = props;
  if (selectedId === "seo") return <PageSeo {...props} />;
  const section = findPremiumSection(builder, selectedId);
  if (!section) return <GlobalStyles theme={builder.theme} {...props} />;
  // Another section gets other fields: what was typed last still belongs to this one.
  return <SectionView key={section.id} {...props} section={section} />;
}
