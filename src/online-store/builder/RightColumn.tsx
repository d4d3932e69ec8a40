import type { StorefrontCatalog } from "../../catalog/snapshot/storefrontCatalog";
import type { StoreRecord } from "../../core/rules/accountRecords";
import type { PremiumBuilder } from "../../store-design/builderDocument";
import type { PremiumStoreConfig } from "../../store-design/storeConfig";
import type { PremiumBuilderPanelId } from "./builderTables";
import { PremiumBuilderInspector } from "./inspector/PremiumBuilderInspector";
import { SearchInspector } from "./inspector/SearchInspector";
import { PremiumInsertPanel } from "./panels/PremiumInsertPanel";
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
export function RightColumn(props: RightColumnProps) {
  return (
    <aside
      data-premium-builder-right-inspector="true"
      data-premium-builder-panel={props.panel}
      className="relative w-88 shrink-0 overflow-y-auto border-line border-l bg-surface p-4"
    >
      <Tool {...props} />
    </aside>
  );
}

function Tool({ panel, builder, store, catalog, selectedId, handlers }: RightColumnProps) {
  const inspector = { ...handlers, builder, catalog, mediaStoreId: store.id };
  switch (panel) {
    case "insert":
      return <PremiumInsertPanel {...handlers} builder={builder} />;
    case "seo":
      return <SearchInspector {...inspector} />;
    default:
      return <PremiumBuilderInspector {...inspector} selectedId={selectedId} />;
  }
}
