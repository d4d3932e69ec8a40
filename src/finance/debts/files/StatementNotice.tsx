/*
 * Shows a bottom notice for a saved statement PDF, with one button to open it and one to share it.
 * Everything drawn comes from the panel's windows: `savedStatement` decides whether there is a
 * notice, `statementAction` which button spins. The buttons pass the panel and the statement to
 * the functions that do the work; closing sets `savedStatement` to null.
 */
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { BottomNotice } from "../../../ui/feedback/BottomNotices";
import type { DebtPanel } from "../debtPanel";
import { openSavedDebtStatementPdf, shareSavedDebtStatementPdf } from "./saveDebtStatementPdf";

/** Says where the saved statement is, until the person closes it. */
export function StatementNotice({ panel }: { panel: DebtPanel }) {
  const { savedStatement, statementAction } = panel.windows;
  if (!savedStatement) return null;
  // A running action blocks both buttons and the close button. During "share" both buttons are
  // disabled, but only Compartir shows the loading state.
  const isBusy = statementAction !== "";
  return (
    <BottomNotice
      title="PDF guardado en Descargas"
      details={savedStatement.filename}
      closeLabel="Cerrar aviso de PDF"
      isCloseDisabled={isBusy}
      onClose={() => panel.show({ savedStatement: null })}
      className="flex-wrap"
    >
      {/* On a phone the buttons take a line of their own. */}
      <div className="order-last flex gap-2 pr-3 *:flex-1 max-sm:basis-full sm:order-none sm:pr-0">
        <QuorviSecondaryButton
          disabled={isBusy}
          loading={statementAction === "open"}
          onClick={() => openSavedDebtStatementPdf(panel, savedStatement)}
        >
          Abrir
        </QuorviSecondaryButton>
        <QuorviPrimaryButton
          disabled={isBusy}
          loading={statementAction === "share"}
          onClick={() => shareSavedDebtStatementPdf(panel, savedStatement)}
        >
          Compartir
        </QuorviPrimaryButton>
      </div>
    </BottomNotice>
  );
}
