/*
 * Shows an import as a modal with a tab bar, the content of one chosen tab and the buttons to
 * cancel and save. The chosen tab and the typed draft both live in the panel's store, so changing
 * tabs swaps the mounted component and leaves the draft alone. Saving first brings the fields that
 * need checking onto the screen, then hands the panel to `saveImportFromEditor`. While
 * `itemEditing` isn't null, the product window is rendered as well.
 */
import { type ReactNode, useLayoutEffect, useRef } from "react";
import { flushSync } from "react-dom";
import { useStore } from "zustand";
import { checkFields } from "../../../ui/controls/fieldFaults";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviTabs } from "../../../ui/controls/QuorviSegmentedControl";
import { ModalActions } from "../../../ui/modal/ModalActions";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { ItemEditor } from "./ItemEditor";
import type { ImportPanel, ImportPartProps, ImportStep } from "./importPanel";
import { closeImportEditor } from "./openEditor";
import { saveImportFromEditor } from "./saveImport";
import { AgentTab } from "./tabs/AgentTab";
import { CostsTab } from "./tabs/CostsTab";
import { ItemsTab } from "./tabs/ItemsTab";
import { ProfitTab } from "./tabs/ProfitTab";
import { RateTab } from "./tabs/RateTab";
import { StatusTab } from "./tabs/StatusTab";
import { SummaryTab } from "./tabs/SummaryTab";

interface EditorTab {
  value: ImportStep;
  label: string;
  Content: (part: ImportPartProps) => ReactNode;
}

const TABS: readonly EditorTab[] = [
  { value: "summary", label: "Resumen", Content: SummaryTab },
  { value: "rate", label: "Tasa", Content: RateTab },
  { value: "items", label: "Productos", Content: ItemsTab },
  { value: "costs", label: "Costos", Content: CostsTab },
  { value: "profit", label: "Rentabilidad", Content: ProfitTab },
  { value: "agent", label: "Agente", Content: AgentTab },
  { value: "status", label: "Estados", Content: StatusTab },
];

/** Keeps what is typed in its own state until the import is saved. */
export function ImportEditor(part: ImportPartProps) {
  const { panel } = part;
  const step = useStore(panel.store, (state) => state.step);
  // Whichever task is running disables the save button, but loading is shown for "save" alone:
  // during "receipt" the button is disabled without it.
  const busy = useStore(panel.store, (state) => state.busy);
  // Selects a boolean, so a new `itemEditing` object doesn't redraw the whole editor while the
  // product window stays open.
  const isItemOpen = useStore(panel.store, ({ itemEditing }) => itemEditing !== null);
  // `find` can return undefined, so a step without a tab falls back to the first entry, the
  // summary.
  const { Content } = TABS.find(({ value }) => value === step) ?? (TABS[0] as EditorTab);
  const parts = useRef<HTMLDivElement>(null);
  const close = () => closeImportEditor(panel);
  // A name of spaces counts as empty. `flushSync` mounts the summary tab before the next statement
  // runs; a plain `setState` could leave the previous tab's fields in the page when they are
  // checked.
  const save = () => {
    // The name is the only required field, and it stands in the first tab.
    if (!panel.store.getState().draft.name.trim()) flushSync(() => panel.store.setState({ step: "summary" }));
    // Looks inside the wrapper alone, which holds the mounted tab. The fields of the other tabs
    // and of the product window aren't in it.
    if (parts.current) checkFields(parts.current);
    return saveImportFromEditor(panel);
  };
  return (
    <QuorviModal
      isOpen
      mobileFull
      closeOnBackdrop={false}
      title="Importación"
      maxWidth="sm:max-w-4xl"
      backLayerId="imports:editor"
      backLayerPriority={880}
      onClose={close}
    >
      {/* The attribute holds back a new version of the application while there are unsaved changes. */}
      <div
        ref={parts}
        data-quorvi-update-block="true"
        className="flex min-h-full flex-col gap-4 **:data-quorvi-field:scroll-mt-16 sm:min-h-[65dvh]"
      >
        <TabBar panel={panel} chosen={step} />
        <Content {...part} />
        <ModalActions className="mt-auto">
          <QuorviSecondaryButton onClick={close}>Cancelar</QuorviSecondaryButton>
          <QuorviPrimaryButton disabled={busy !== ""} loading={busy === "save"} onClick={save}>
            Guardar
          </QuorviPrimaryButton>
        </ModalActions>
      </div>
      {isItemOpen && <ItemEditor panel={panel} />}
    </QuorviModal>
  );
}

function TabBar({ panel, chosen }: { panel: ImportPanel; chosen: ImportStep }) {
  const bar = useRef<HTMLDivElement>(null);
  // Scrolls the chosen tab into view, because a phone can't show all of them.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another tab is the reason to run
  useLayoutEffect(() => {
    // Finds the tab by the `aria-selected` attribute that `QuorviTabs` must render. With `block:
    // "nearest"`, a bar that is already fully visible causes no vertical scrolling.
    bar.current?.querySelector("[aria-selected=true]")?.scrollIntoView({ inline: "center", block: "nearest" });
  }, [chosen]);
  return (
    <div className="sticky -top-4 z-2 -mx-4 -mt-4 shrink-0 overflow-x-auto border-line border-b bg-surface px-4 py-2">
      <QuorviTabs
        ref={bar}
        aria-label="Partes de la importación"
        value={chosen}
        onChange={(step) => panel.store.setState({ step })}
        options={TABS}
        className="w-max min-w-full"
      />
    </div>
  );
}
