import type { StorefrontCatalog } from "../../catalog/snapshot/storefrontCatalog";
import type { StoreRecord } from "../../core/rules/accountRecords";
import type { PremiumBuilder } from "../../store-design/builderDocument";
import type { PremiumStoreConfig } from "../../store-design/storeConfig";
import type { PremiumBuilderPanelId } from "./builderTables";
import type { BuilderHandlers } from "./useBuilderHandlers";

interface RightColumnProps {
  /** "simple" holds what a new owner needs, whatever tool was chosen. */
  panel: PremiumBuilderPanelId | "simple";
  builder: PremiumBuilder;
  draft: PremiumStoreConfig;
  store: StoreRecord;
  catalog: StorefrontCatalog;
  selectedId: string;
  handlers: BuilderHandlers;
}

/** The form of the chosen tool. Each form reports what was changed, and knows nothing of the others. */
export function RightColumn({ panel }: RightColumnProps) {
  return (
    <aside
      data-premium-builder-right-inspector="true"
      data-premium-builder-panel={panel}
      className="w-88 shrink-0 overflow-y-auto border-line border-l bg-surface"
    />
  );
}
