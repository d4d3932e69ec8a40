import { findPremiumSection } from "../../../store-design/documentPages";
import { GlobalStyles } from "./GlobalStyles";
import type { PremiumBuilderInspectorProps } from "./inspectorProps";
import { PageSeo } from "./PageSeo";
import { SectionView } from "./SectionView";

/**
 * Edits what is selected in the designer: a section, the search texts of the page, or the look of the whole store. It
 * has no state of its own and shows each value as the document has accepted it.
 */
export function PremiumBuilderInspector(props: PremiumBuilderInspectorProps) {
  const { builder, selectedId } = props;
  if (selectedId === "seo") return <PageSeo {...props} />;
  const section = findPremiumSection(builder, selectedId);
  if (!section) return <GlobalStyles theme={builder.theme} {...props} />;
  // The key separates the sections' fields, so that the letters typed last are still saved for the section they belong
  // to.
  return <SectionView key={section.id} {...props} section={section} />;
}
