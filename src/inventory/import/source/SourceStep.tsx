/*
 * Lets people choose the kind of source, shows the fields for that kind and starts the analysis.
 * The fields write their values to the store, and `isSourceChosen` reads them back to decide
 * whether the button can be pressed. For a web page, the button steps back in favour of continuing
 * an unfinished session, which `WebSource` offers.
 */
import { useStore } from "zustand";
import { QuorviButton } from "../../../ui/controls/QuorviButtons";
import { QuorviSegmentedControl } from "../../../ui/controls/QuorviSegmentedControl";
import { runCatalogImportAnalysis } from "../analyzeSource";
import type { CatalogImport, CatalogImportState } from "../catalogImport";
import { normalizeImportUrl } from "../importAddress";
import type { CatalogImportSourceKind } from "../importTexts";
import { PdfSource, PhotoSource } from "./FileSource";
import { WebSource } from "./WebSource";

const SOURCES: { value: CatalogImportSourceKind; label: string }[] = [
  { value: "web", label: "Pagina web" },
  { value: "pdf", label: "PDF" },
  { value: "photo", label: "Imagen" },
];

/**
 * Typed by use: `kind` indexes this object, so a new kind of source needs an entry here as well as
 * in `SOURCES`.
 */
const FIELDS = { web: WebSource, pdf: PdfSource, photo: PhotoSource };

/** Asks where the products should be read from. */
export function SourceStep({ panel }: { panel: CatalogImport }) {
  const { store, texts, adapt } = panel;
  const kind = useStore(store, (state) => state.sourceKind);
  const batchSize = useStore(store, (state) => state.batchSize);
  const message = useStore(store, (state) => state.message);
  const isReady = useStore(store, isSourceChosen);
  // Only a web source has a session to continue. On the other tabs the analysis stays the main
  // action, even if a session exists.
  const canContinue = useStore(
    store,
    ({ session }) => kind === "web" && session !== null && session.status !== "completed",
  );
  // Photos are offered only if the shell allows them, and leaving the setting out means no.
  const { allowPhoto = false } = panel.getShell();
  const Fields = FIELDS[kind];
  return (
    <div className="mx-auto flex w-full max-w-2xl flex-col gap-4">
      {/* The message comes first, because a phone has no room for everything below. */}
      {message && (
        <p role="alert" className="rounded-control bg-warn-ground px-3 py-2 text-warn">
          {adapt(message)}
        </p>
      )}
      <QuorviSegmentedControl
        aria-label="Fuente"
        value={kind}
        options={SOURCES.filter(({ value }) => value !== "photo" || allowPhoto)}
        onChange={(sourceKind) => store.setState({ sourceKind })}
      />
      <Fields panel={panel} />
      <QuorviButton
        // If an import can be continued, that is the main action instead.
        isMain={!canContinue}
        disabled={!isReady}
        onClick={() => void runCatalogImportAnalysis(panel)}
      >
        {kind === "web" ? `${texts.analyzeSource.web} de ${batchSize}` : texts.analyzeSource[kind]}
      </QuorviButton>
    </div>
  );
}

/**
 * Checks only the field of the current kind, so a PDF chosen earlier doesn't enable the button on
 * the web tab. An address counts once `normalizeImportUrl` returns something other than an empty
 * string.
 */
function isSourceChosen({ sourceKind, address, pdf, photo }: CatalogImportState): boolean {
  if (sourceKind === "web") return normalizeImportUrl(address) !== "";
  return (sourceKind === "pdf" ? pdf : photo) !== null;
}
