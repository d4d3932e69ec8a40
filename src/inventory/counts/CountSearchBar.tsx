/*
 * Draws the row of controls above the count: the search field, the camera button and the options
 * menu with its tip. The search term and the focus live in the count's state, so the field only
 * reports what happens through `actions` and shows what comes back in `state`. The open camera and
 * the tip are local, since nothing outside this row depends on them. A scanned code goes to
 * `actions.findCode`, which looks for the item and opens it.
 */
import { ChartNoAxesColumn, CircleX, Dices, History, RotateCcw, ScanBarcode, Search } from "lucide-react";
import { Suspense, useEffect, useMemo, useRef, useState } from "react";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { FIELD_STYLE } from "../../ui/controls/fieldStyle";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { ActionsMenu } from "../../ui/menu/ActionsMenu";
import { lazyWindow } from "../../ui/modal/lazyWindow";
import { listCodeSuggestions } from "../scanning/codeSuggestions";
import { chooseScanMode } from "../scanning/scanMode";
import { isSearching } from "./countState";
import { getVerificationOptionsTipKey } from "./countStorage";
import type { CountViewProps } from "./views/countView";

/**
 * The scanner is exported by name, so the module is reshaped into one with a default export, as
 * lazy components expect.
 */
const BarcodeScannerModal = lazyWindow(async () => {
  const { BarcodeScannerModal } = await import("../../ui/scanner/BarcodeScannerModal");
  return { default: BarcodeScannerModal };
});

interface CountSearchBarProps extends CountViewProps {
  storeId: string;
  inventoryItems: readonly InventoryProduct[];
  scannerModeSetting: string;
}

/** Finds the item to count by its name, by its code, or with the camera. */
export function CountSearchBar(props: CountSearchBarProps) {
  const { state, actions, texts, storeId } = props;
  const [isCameraOpen, setIsCameraOpen] = useState(false);
  // The tip is drawn only with the list. Another view hides it without dismissing it, so it can
  // come back with the list during the same visit.
  const tip = useOptionsTip(storeId);
  return (
    <div className="relative flex gap-2">
      <SearchField state={state} actions={actions} texts={texts} />
      <QuorviSecondaryButton
        icon={ScanBarcode}
        aria-label="Escanear con la cámara"
        title="Escanear con la cámara"
        onClick={() => setIsCameraOpen(true)}
        className="w-11 shrink-0 px-0"
      />
      <ActionsMenu
        id="inventory:verification:options"
        label={texts.optionsAriaLabel}
        onToggle={tip.dismiss}
        entries={[
          { label: texts.statusOption, icon: ChartNoAxesColumn, open: () => actions.openView("status") },
          { label: texts.historyOption, icon: History, open: () => actions.openView("history") },
          { label: texts.randomOption, icon: Dices, open: () => actions.openView("random") },
          {
            label: texts.restartOption,
            icon: RotateCcw,
            startsGroup: true,
            isDangerous: true,
            // This only opens the question. The count restarts when the person confirms in the
            // dialog.
            open: () => actions.askToRestart(true),
          },
        ]}
      />
      {tip.isShown && state.view === "list" && (
        <p className="pointer-events-none absolute top-full right-0 z-20 mt-2 max-w-64 rounded-card bg-ink px-3 py-2 text-app text-small">
          {texts.optionsTip}
        </p>
      )}
      {isCameraOpen && <Camera {...props} onClose={() => setIsCameraOpen(false)} />}
    </div>
  );
}

/**
 * The focus travels both ways: the field's events write `isSearchFocused`, and the effect follows
 * that state when something else ends the search. The browser's own clear button is hidden by a
 * class, because the button below also resets the count's state.
 */
function SearchField({ state, actions, texts }: Pick<CountViewProps, "state" | "actions" | "texts">) {
  const field = useRef<HTMLInputElement>(null);
  const { isSearchFocused } = state;
  // "Back" ends a search too, and then the field must lose the focus.
  useEffect(() => {
    // If the field lost the focus by itself, this second blur does nothing, so the event and the
    // effect don't call each other in a loop.
    if (!isSearchFocused) field.current?.blur();
  }, [isSearchFocused]);
  return (
    <div className="relative min-w-0 flex-1">
      <Search
        size={18}
        strokeWidth={1.8}
        aria-hidden
        className="pointer-events-none absolute top-3 left-3 text-muted"
      />
      <input
        ref={field}
        type="search"
        aria-label={texts.searchPlaceholder}
        placeholder={texts.searchPlaceholder}
        enterKeyHint="search"
        autoComplete="off"
        spellCheck={false}
        value={state.session.filters.searchTerm}
        onChange={({ target }) => actions.search(target.value)}
        onFocus={() => actions.focusSearch(true)}
        onBlur={() => actions.focusSearch(false)}
        className={`${FIELD_STYLE} px-10! [&::-webkit-search-cancel-button]:hidden`}
      />
      {isSearching(state) && (
        <button
          type="button"
          aria-label={texts.clearSearchAriaLabel}
          // Without this, the field would lose the focus and the button would disappear before it is pressed.
          onPointerDown={(event) => event.preventDefault()}
          onClick={actions.clearSearch}
          className="absolute top-0 right-0 grid size-11 place-items-center text-muted hover:text-ink"
        >
          <CircleX size={18} strokeWidth={1.8} aria-hidden />
        </button>
      )}
    </div>
  );
}

function Camera({
  actions,
  inventoryItems,
  scannerModeSetting,
  onClose,
}: CountSearchBarProps & { onClose: () => void }) {
  // The choice receives the whole inventory, so it is kept until the setting or the inventory
  // changes, instead of being made again with each render.
  const scanMode = useMemo(
    () => chooseScanMode(scannerModeSetting, inventoryItems),
    [scannerModeSetting, inventoryItems],
  );
  return (
    <Suspense>
      <BarcodeScannerModal
        holdToScan
        scanMode={scanMode}
        getManualSuggestions={(typed) => listCodeSuggestions(inventoryItems, typed)}
        onScan={(code) => {
          // The scanner closes after one code, whether or not an item has it. An unknown code is
          // then reported by `findCode` over the count itself.
          onClose();
          actions.findCode(code);
        }}
        onClose={onClose}
      />
    </Suspense>
  );
}

/** Shows a tip once on each device, until the menu is opened. */
function useOptionsTip(storeId: string) {
  const key = getVerificationOptionsTipKey(storeId);
  // The first render reads the mark before the effect below writes it. In the other order, the tip
  // would never be seen.
  const [isShown, setIsShown] = useState(() => readStored(key) !== "1");
  useEffect(() => {
    // A device that can't remember the tip would show it on every visit.
    if (!writeStored(key, "1")) setIsShown(false);
  }, [key]);
  // Dismissing changes only the current visit. The mark was already written when the row appeared,
  // so the tip doesn't return on a later visit even if the menu was never opened.
  return { isShown, dismiss: () => setIsShown(false) };
}
