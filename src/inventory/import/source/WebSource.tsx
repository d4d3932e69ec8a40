/*
 * Asks for the address of a page and the size of a batch, and shows the earlier session if there
 * is one. The fields only write to the store. `SessionCard` can start an analysis itself, handing
 * the session and its job to `runCatalogImportAnalysis`, or it can throw the session away.
 */
import { useStore } from "zustand";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { QuorviSegmentedControl } from "../../../ui/controls/QuorviSegmentedControl";
import { runCatalogImportAnalysis } from "../analyzeSource";
import { type CatalogImport, NO_RESULT } from "../catalogImport";
import { normalizeImportUrl } from "../importAddress";
import {
  type CatalogImportSession,
  clearCatalogImportSession,
  IMPORT_BATCH_SIZES,
  summarizeImportSession,
} from "../importSession";

export function WebSource({ panel }: { panel: CatalogImport }) {
  const { store, texts } = panel;
  // Holds the text exactly as typed. Leaving the field replaces it with the normalized address,
  // but if normalizing yields nothing, the text stays so that people can correct it.
  const address = useStore(store, (state) => state.address);
  const batchSize = useStore(store, (state) => state.batchSize);
  const session = useStore(store, (state) => state.session);
  return (
    <>
      {session && <SessionCard panel={panel} session={session} />}
      <QuorviTextField
        id="catalog-import-address"
        type="url"
        inputMode="url"
        autoCapitalize="none"
        autoCorrect="off"
        spellCheck={false}
        label={texts.sourceLinkLabel}
        placeholder={texts.sourcePlaceholder}
        value={address}
        onChange={({ target }) => store.setState({ address: target.value })}
        onBlur={() => store.setState({ address: normalizeImportUrl(address) || address })}
      />
      <div className="flex flex-col gap-1.5">
        <span className="font-medium text-small">{texts.batchLabel}</span>
        <QuorviSegmentedControl
          aria-label="Tamano del lote de importacion"
          value={batchSize}
          options={IMPORT_BATCH_SIZES.map((size) => ({ value: size, label: size }))}
          onChange={(size) => store.setState({ batchSize: size })}
        />
        <p className="text-muted text-small">{texts.batchHelp}</p>
      </div>
    </>
  );
}

/** Shows how much of a page the store has imported, and offers to continue. */
function SessionCard({ panel, session }: { panel: CatalogImport; session: CatalogImportSession }) {
  const isCompleted = session.status === "completed";
  // A result job takes precedence over an active one. With either, the button offers to recover
  // the pending batch, and with neither, it offers the next one.
  const jobId = session.resultJobId || session.activeJobId;
  // Serves an unfinished session and a completed one alike, under different labels.
  const discard = () => {
    panel.follow();
    // This call gets only the id of the store and knows nothing of the panel. The session in the
    // panel's state is therefore set to null separately below, or the card would stay on screen.
    clearCatalogImportSession(panel.getShell().storeId);
    panel.store.setState({ ...NO_RESULT, session: null, step: "idle" });
  };
  return (
    <section className="flex flex-col gap-3 rounded-card border border-line p-4">
      <div>
        <h3 className="font-semibold">{isCompleted ? "Importacion completada" : "Importacion continuable"}</h3>
        <p className="tabular-nums">{summarizeImportSession(session).text}</p>
        <p title={session.url} className="truncate text-muted text-small">
          {session.url}
        </p>
      </div>
      <div className="flex flex-wrap gap-2">
        {!isCompleted && (
          <QuorviPrimaryButton
            className="flex-[1_1_14rem]"
            onClick={() => void runCatalogImportAnalysis(panel, { session, jobId })}
          >
            {jobId ? "Recuperar lote pendiente" : "Continuar siguiente lote"}
          </QuorviPrimaryButton>
        )}
        <QuorviSecondaryButton className="flex-[1_1_14rem]" onClick={discard}>
          {isCompleted ? "Nueva importacion" : "Descartar progreso"}
        </QuorviSecondaryButton>
      </div>
    </section>
  );
}
