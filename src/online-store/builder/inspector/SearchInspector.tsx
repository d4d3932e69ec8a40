import { useDeferredValue, useMemo } from "react";
import type { StorefrontCatalog } from "../../../catalog/snapshot/storefrontCatalog";
import { buildPremiumHealthCheck } from "../guidance/healthCheck";
import { buildPremiumQualityAudit } from "../guidance/qualityAudit";
import { buildPremiumSeoAccessibilityAudit } from "../guidance/seoAudit";
import type { PremiumBuilderInspectorProps } from "./inspectorProps";
import { PremiumBuilderInspector } from "./PremiumBuilderInspector";

interface SearchInspectorProps extends Omit<PremiumBuilderInspectorProps, "selectedId"> {
  catalog: StorefrontCatalog;
}

/**
 * The inspector for a page's search texts. The whole store is only checked while it is open, and after the typing was
 * drawn.
 */
export function SearchInspector(props: SearchInspectorProps) {
  const { catalog } = props;
  const builder = useDeferredValue(props.builder);
  const designed = useMemo(() => ({ builder, catalog }), [builder, catalog]);
  return (
    <PremiumBuilderInspector
      {...props}
      selectedId="seo"
      qualityAudit={buildPremiumQualityAudit(designed)}
      healthCheck={buildPremiumHealthCheck(designed)}
      seoAccessibilityAudit={buildPremiumSeoAccessibilityAudit(designed)}
    />
  );
}
