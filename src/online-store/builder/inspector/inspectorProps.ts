import type { StorefrontCatalog } from "../../../catalog/snapshot/storefrontCatalog";
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import type { PremiumBreakpointOverride } from "../../../store-design/builderSection";
import type { PremiumBuilderTheme } from "../../../store-design/builderTheme";
import type { PremiumBreakpoint } from "../../../store-design/designSystem/recipes";
import type { Patch } from "../editingOperations";
import type { PremiumGuidancePlace } from "../guidance/designedSite";
import type { PremiumHealthCheck } from "../guidance/healthCheck";
import type { PremiumQualityAudit } from "../guidance/qualityAudit";
import type { PremiumSeoAccessibilityAudit } from "../guidance/seoAudit";

interface SeoPatch {
  title?: string;
  description?: string;
}

/** What the owner can do in the inspector. A button whose action is missing has no effect. */
export interface InspectorActions {
  /** Replaces the given parts of the theme. */
  onThemePatch: (patch: Patch<PremiumBuilderTheme>) => void;
  onSectionPatch: (sectionId: string, patch: { label: string }) => void;
  /** Shows or hides a section on every page that has it. */
  onSectionToggle: (sectionId: string) => void;
  onSectionSettingsPatch: (sectionId: string, patch: object) => void;
  /** Changes the search texts of the active page. */
  onSeoPatch: (patch: SeoPatch) => void;
  onDeviceMode: (device: PremiumBreakpoint) => void;
  onResponsivePatch: (sectionId: string, device: PremiumBreakpoint, patch: Patch<PremiumBreakpointOverride>) => void;
  onStylePreset?: (presetId: string) => void;
  onSectionMove?: (sectionId: string, offset: -1 | 1) => void;
  onSectionDuplicate?: (sectionId: string) => void;
  onSectionRemove?: (sectionId: string) => void;
  onOpenImageEditor?: (sectionId: string) => void;
  onSyncComponent?: (sectionId: string) => void;
  onDetachComponent?: (sectionId: string) => void;
  onDetachGlobalInstance?: (sectionId: string) => void;
  /** Opens the place where a finding of an audit can be fixed. */
  onOpenPlace?: (place: PremiumGuidancePlace) => void;
  onUpdateComponentDefinition?: (savedSectionId: string, sectionId: string) => void;
}

export interface PremiumBuilderInspectorProps extends InspectorActions {
  builder: PremiumBuilder;
  /** The id of a section, "seo" for the page's search texts, and anything else for the look of the whole store. */
  selectedId: string;
  /** The products and categories to choose from. */
  catalog?: Pick<StorefrontCatalog, "items" | "categories">;
  /** Only read while `selectedId` is "seo". */
  qualityAudit?: PremiumQualityAudit;
  healthCheck?: PremiumHealthCheck;
  seoAccessibilityAudit?: PremiumSeoAccessibilityAudit;
  /** The id of the store that pictures are uploaded for. */
  mediaStoreId?: string;
}
