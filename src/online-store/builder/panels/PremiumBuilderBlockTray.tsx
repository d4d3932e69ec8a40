/*
 * Draws the tray of things to add to a page, either folded to a one-line bar or open with a search
 * box and three tabs. PremiumBuilderBlockTray owns the tab, the query, the filter for saved
 * sections and the choice of packs, and passes them down to the parts that need them. A search
 * text therefore carries over from one tab to the next. A press on an item goes straight to a
 * callback of the parent, which is left to change the document. The components tab also depends on
 * the section that is selected on the page.
 */
import { ChevronDown, ChevronUp } from "lucide-react";
import { memo, useMemo, useState } from "react";
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import type { PremiumBuilderSection } from "../../../store-design/builderSection";
import type { PremiumComponentInstance, PremiumDetachedInstance } from "../../../store-design/componentInstances";
import type { PremiumComponentDefinition, PremiumComponentRegistry } from "../../../store-design/components";
import type { PremiumSectionType } from "../../../store-design/sectionTypes";
import { premiumElementCatalog } from "../../../store-design/templates/elementCatalog";
import { listPremiumSectionPresets } from "../../../store-design/templates/sectionPresets";
import { moveByArrows } from "../../../ui/controls/moveByArrows";
import { SearchInput } from "../../../ui/controls/SearchInput";
import { createBuilderMatcher } from "../builderSearch";
import { premiumSectionTypeIcons } from "../builderTables";
import { readStoredInstance } from "../components/componentLibrary";
import { PremiumGlobalComponentsPanel } from "../components/PremiumGlobalComponentsPanel";
import { FIELD } from "../controls/fields";
import { PanelButton } from "../controls/PanelButton";
import { Note } from "../inspector/InspectorParts";
import { type SavedSectionActions, SavedSections } from "./SavedSections";
import { SectionPacks } from "./SectionPacks";
import { TrayBlock, TrayChip, TrayItem, TrayRow } from "./TrayParts";

/**
 * Extends SavedSectionActions so that the whole props object can be spread into SavedSections. An
 * action added to that type then reaches it without a change to the tray.
 */
interface PremiumBuilderBlockTrayProps extends SavedSectionActions {
  builder: PremiumBuilder;
  /**
   * Undefined while no section is selected; the panel of global components then gets neither an
   * instance nor a layout.
   */
  selectedSection?: PremiumBuilderSection;
  /**
   * The parent owns this flag. Both the restore and the minimize button just ask for a change
   * through onToggleCollapsed.
   */
  collapsed: boolean;
  onToggleCollapsed: () => void;
  onAdd: (type: PremiumSectionType) => void;
  onAddPreset: (presetId: string) => void;
  onInsertPack: (packId: string) => void;
  onComponentRegistryChange: (registry: PremiumComponentRegistry) => void;
  onInsertGlobalComponent: (instance: PremiumComponentInstance, definition: PremiumComponentDefinition) => void;
  onGlobalComponentInstanceChange: (instance: PremiumComponentInstance) => void;
  onDetachGlobalComponent: (detached: PremiumDetachedInstance) => void;
}

/**
 * The "as const" keeps the ids as literals, and TrayTab is derived from them. Without it each id
 * would widen to string and a misspelt tab would compile. The order here is the order of the
 * buttons.
 */
const TABS = [
  { id: "blocks", label: "Bloques" },
  { id: "components", label: "Componentes" },
  { id: "templates", label: "Plantillas" },
] as const;

/**
 * Works out to "blocks" | "components" | "templates". A new entry in TABS widens it, but the tab
 * also needs its own branch in PremiumBuilderBlockTray, or it opens empty.
 */
type TrayTab = (typeof TABS)[number]["id"];

/** The groups under "Componentes", each with its data attribute. */
const COMPONENT_BLOCKS = [
  ["Globales", "global-components"],
  ["Paquetes", "component-packs"],
  ["Mis componentes", "reusable-sections"],
] as const;

/**
 * Gives the first element in the whole document that has the attribute, whatever its value:
 * "component-packs" becomes [data-premium-builder-component-packs]. The marks in COMPONENT_BLOCKS
 * have to match attributes on the rendered groups. With no match the result is null, and a press
 * on the chip does nothing.
 */
const find = (mark: string) => document.querySelector(`[data-premium-builder-${mark}]`);

/**
 * Shows what can be added to the page with one press, and what the owner has saved. It stands below the page and never
 * covers it.
 */
export function PremiumBuilderBlockTray(props: PremiumBuilderBlockTrayProps) {
  const { builder, selectedSection, collapsed, onToggleCollapsed } = props;
  // The four states stand above the collapsed return because React needs the same hooks on each
  // render. Being held here, and not inside a tab, they also survive folding the tray and
  // switching tabs, although the parts that use them are unmounted.
  const [tab, setTab] = useState<TrayTab>("blocks");
  const [query, setQuery] = useState("");
  // Not to be mixed up with choice below: both have a category, but this one goes to SavedSections
  // and choice goes to SectionPacks.
  const [filter, setFilter] = useState({ category: "all", favoriteOnly: false });
  const [choice, setChoice] = useState({ category: "all", packId: "" });

  // The folded bar carries the same data-premium-builder-block-tray attribute as the open tray, so
  // a selector on it finds the tray in both forms. The second attribute tells them apart.
  if (collapsed) {
    return (
      <div
        data-premium-builder-block-tray="true"
        data-premium-builder-block-tray-collapsed="true"
        className="flex shrink-0 items-center justify-between gap-3 border-line border-t bg-surface px-3 py-1.5"
      >
        <span className="text-muted text-small">Bandeja minimizada</span>
        <PanelButton icon={ChevronUp} onClick={onToggleCollapsed} data-premium-builder-block-tray-restore="true">
          Mostrar bloques
        </PanelButton>
      </div>
    );
  }
  // The components tab has a set height, the smaller of 24rem and 38% of the viewport's height.
  // With a 16px root font that is at most 384px, and 304px in a window 800px high. Longer content
  // scrolls beneath the sticky row of chips. The other two tabs take the height of their content.
  // The query goes to the packs and the saved sections but not to GlobalComponents, so typing
  // doesn't narrow that group.
  return (
    <section
      aria-label="Bandeja de bloques"
      data-premium-builder-block-tray="true"
      data-premium-builder-block-tray-tabs="true"
      className="@container flex shrink-0 flex-col border-line border-t bg-surface"
    >
      <TrayHead tab={tab} query={query} onToggleCollapsed={onToggleCollapsed} onTab={setTab} onQuery={setQuery} />
      <div className={`overflow-y-auto px-3 pb-2 ${tab === "components" ? "h-[min(24rem,38dvh)]" : ""}`}>
        {tab === "blocks" && <Blocks query={query} onAdd={props.onAdd} />}
        {tab === "templates" && <Presets builder={builder} query={query} onAddPreset={props.onAddPreset} />}
        {tab === "components" && (
          <div className="flex flex-col gap-6">
            <nav aria-label="Componentes" className="sticky top-0 z-1 -mb-3 flex gap-1.5 bg-surface pb-2">
              {COMPONENT_BLOCKS.map(([label, mark]) => (
                <TrayChip key={mark} onClick={() => find(mark)?.scrollIntoView({ block: "start" })}>
                  {label}
                </TrayChip>
              ))}
            </nav>
            <GlobalComponents {...props} />
            <SectionPacks
              builder={builder}
              query={query}
              choice={choice}
              onChoose={setChoice}
              onInsertPack={props.onInsertPack}
            />
            <SavedSections
              {...props}
              selectedSection={selectedSection}
              query={query}
              filter={filter}
              onFilter={setFilter}
            />
          </div>
        )}
      </div>
    </section>
  );
}

interface TrayHeadProps extends Pick<PremiumBuilderBlockTrayProps, "onToggleCollapsed"> {
  tab: TrayTab;
  query: string;
  onTab: (tab: TrayTab) => void;
  onQuery: (query: string) => void;
}

/**
 * The memo helps as long as the callbacks keep their identity. React guarantees that for setTab
 * and setQuery; onToggleCollapsed has to be kept stable by the parent. An edit to the document
 * then doesn't redraw the head.
 */
const TrayHead = memo(function TrayHead({ tab, query, onTab, onQuery, onToggleCollapsed }: TrayHeadProps) {
  return (
    <div className="flex items-center gap-2 px-3 py-2">
      <div
        role="tablist"
        aria-label="Qué se agrega"
        onKeyDown={moveByArrows}
        className="flex shrink-0 gap-0.5 rounded-control bg-surface-2 p-0.5"
      >
        {TABS.map(({ id, label }) => (
          <button
            key={id}
            type="button"
            role="tab"
            aria-selected={id === tab}
            tabIndex={id === tab ? 0 : -1}
            onClick={() => onTab(id)}
            data-premium-builder-block-tray-tab={id}
            className="h-8 rounded-[6px] px-2.5 font-medium text-muted text-small hover:text-ink aria-selected:bg-chosen aria-selected:text-on-chosen pointer-coarse:h-11"
          >
            {label}
          </button>
        ))}
      </div>
      <div data-premium-builder-block-search="true" className="min-w-0 max-w-96 flex-1">
        <SearchInput
          label="Buscar en la bandeja"
          clearLabel="Limpiar"
          placeholder="Buscar bloques, componentes o plantillas..."
          value={query}
          onSearch={onQuery}
          boxClassName="[&>svg]:top-2.25 pointer-coarse:[&>svg]:top-3"
          className={`${FIELD} pr-11 pl-10`}
          data-premium-builder-block-search-input="true"
        />
      </div>
      <span className="ml-auto hidden text-caption text-muted @3xl:block">Se agregan al borrador local</span>
      <PanelButton
        icon={ChevronDown}
        onClick={onToggleCollapsed}
        className="ml-auto shrink-0 @3xl:ml-0"
        data-premium-builder-block-tray-minimize="true"
      >
        Minimizar
      </PanelButton>
    </div>
  );
});

interface BlocksProps {
  query: string;
  onAdd: (type: PremiumSectionType) => void;
}

/**
 * Takes no builder, because the catalogue of blocks is imported and doesn't depend on the
 * document. With a stable onAdd, an edit on the page therefore neither filters nor draws the
 * blocks again.
 */
const Blocks = memo(function Blocks({ query, onAdd }: BlocksProps) {
  // With no match the row is still drawn, empty, and the note appears below it, so the element
  // marked as block library stays in place.
  const blocks = premiumElementCatalog.filter(createBuilderMatcher(query));
  return (
    <>
      <TrayRow data-premium-builder-block-library="true">
        {blocks.map(({ type, label, description }) => (
          <TrayItem
            key={type}
            icon={premiumSectionTypeIcons[type]}
            name={label}
            description={description}
            onClick={() => onAdd(type)}
          />
        ))}
      </TrayRow>
      {blocks.length === 0 && <Note>Ningún bloque se llama así.</Note>}
    </>
  );
});

interface PresetsProps {
  builder: PremiumBuilder;
  query: string;
  onAddPreset: (presetId: string) => void;
}

/**
 * Needs builder because the list of presets is made from the document, and so it is listed and
 * filtered anew on each render. A press sends the preset's id, whereas Blocks sends a section
 * type.
 */
function Presets({ builder, query, onAddPreset }: PresetsProps) {
  const presets = listPremiumSectionPresets(builder).filter(createBuilderMatcher(query));
  return (
    <TrayBlock
      title="Componentes listos"
      text="Copys y estructura profesional"
      data-premium-builder-section-presets="true"
    >
      <TrayRow>
        {presets.map(({ id, type, name, description }) => (
          <TrayItem
            key={id}
            icon={premiumSectionTypeIcons[type]}
            name={name}
            description={description}
            onClick={() => onAddPreset(id)}
            data-premium-builder-section-preset={id}
          />
        ))}
      </TrayRow>
      {presets.length === 0 && <Note>Ninguna plantilla de esta página se llama así.</Note>}
    </TrayBlock>
  );
}

/** Shows the store's components, and the one that the selected section uses. */
function GlobalComponents({ builder, selectedSection, ...actions }: PremiumBuilderBlockTrayProps) {
  // Checking the type first narrows settings to those of a layout section, from which
  // componentInstance and layoutTree are read. For another type, or with nothing selected, free is
  // undefined, and so are the instance and the layout passed on.
  const free = selectedSection?.type === "layout" ? selectedSection.settings : undefined;
  const instance = free?.componentInstance;
  // Keyed by the stored object, so the instance is read again just when that object is replaced.
  // Typing in the search box redraws this component, but the panel keeps getting the same
  // selectedInstance. Without a stored instance, the && passes undefined along.
  const selectedInstance = useMemo(() => instance && readStoredInstance(instance), [instance]);
  // The attribute is what the "Globales" chip scrolls to. The scroll margin leaves 2.5rem above
  // the group, room for the sticky chips that would otherwise cover its top.
  return (
    <div data-premium-builder-global-components="true" className="scroll-mt-10">
      <PremiumGlobalComponentsPanel
        registry={builder.blocks.componentRegistry}
        selectedInstance={selectedInstance}
        sourceLayout={free?.layoutTree}
        onRegistryChange={actions.onComponentRegistryChange}
        onInsertInstance={actions.onInsertGlobalComponent}
        onInstanceChange={actions.onGlobalComponentInstanceChange}
        onDetach={actions.onDetachGlobalComponent}
      />
    </div>
  );
}
