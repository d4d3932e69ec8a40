import { FileSpreadsheet, RotateCcw } from "lucide-react";
import { useState } from "react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import type { FinancePanel } from "../panel/financePanel";
import type { ExportedYear } from "./exportedYear";

const shopTexts = {
  title: "Cierre de Año Fiscal",
  about: "Exporta toda la información a Excel. Una vez descargado, podrás limpiar ventas y finanzas para el nuevo año.",
  question:
    "Vas a eliminar TODAS las ventas y registros financieros. Tu inventario y clientes se mantendrán. ¿Deseas proceder?",
};

const restaurantTexts: typeof shopTexts = {
  title: "Cierre contable anual",
  about:
    "Exporta cobros, pedidos contabilizados, insumos y movimientos financieros. Después podrás preparar el libro para el nuevo año.",
  question:
    "Vas a eliminar TODOS los cobros registrados y movimientos financieros. Tus platos, bebidas, insumos y comensales se mantendrán. ¿Deseas proceder?",
};

/** What was paid for orders that are still open stays in the books, and so in the accounts. */
const OPENING_BALANCES =
  "Después, cada cuenta empieza en su «Saldo inicial»: escríbelo de nuevo en «Configurar», con lo que tenga ese día, menos los abonos de pedidos que aún deben saldo.";

/** Saves the year as a workbook, and then lets the books begin anew. */
export function YearCloseCard({ panel: { shell } }: { panel: FinancePanel }) {
  const { isExporting, exportWorkbook, confirmReset } = useYearClose(shell);
  const texts = shell.settings.restaurantMode ? restaurantTexts : shopTexts;
  return (
    <section aria-label={texts.title} className="flex flex-col gap-3 rounded-card border border-line bg-surface p-4">
      <div>
        <h2 className="font-semibold">{texts.title}</h2>
        <p className="text-muted text-small">{texts.about}</p>
      </div>
      <div className="flex flex-col gap-2 sm:flex-row">
        <QuorviSecondaryButton icon={FileSpreadsheet} loading={isExporting} onClick={exportWorkbook}>
          {isExporting ? "Generando Excel…" : "1. Generar y Descargar Excel"}
        </QuorviSecondaryButton>
        {shell.actions.onResetYear ? (
          <QuorviSecondaryButton
            icon={RotateCcw}
            disabled={!confirmReset}
            onClick={confirmReset}
            className="enabled:text-bad"
          >
            2. Resetear Datos del Año
          </QuorviSecondaryButton>
        ) : (
          <p className="self-center text-muted text-small">Solo el administrador puede cerrar el año.</p>
        )}
      </div>
    </section>
  );
}

/** Only records in a workbook that was saved during this visit can be deleted. */
function useYearClose({ data, settings, actions }: FinancePanel["shell"]) {
  const [isExporting, setIsExporting] = useState(false);
  const [exportedYear, setExportedYear] = useState<ExportedYear | null>(null);

  const exportWorkbook = async () => {
    setIsExporting(true);
    try {
      const { exportYearCloseWorkbook } = await import("./exportYear");
      const { year, isNative } = await exportYearCloseWorkbook({ data, settings, actions });
      setExportedYear(year);
      actions.showNotification(isNative ? "Excel guardado en Descargas." : "Descarga del Excel iniciada.", "success");
    } catch (error) {
      console.warn("The year's workbook could not be saved:", error);
      const failure = "No se pudo generar el Excel. Intenta de nuevo y verifica que puedas guardar archivos.";
      actions.showNotification(failure, "error");
    } finally {
      setIsExporting(false);
    }
  };

  const resetYear = async (year: ExportedYear) => {
    const isDone = await actions.onResetYear?.(year);
    if (isDone) setExportedYear(null);
    return isDone;
  };

  const askForReset = (year: ExportedYear) =>
    actions.setConfirmDialog({
      title: "Cierre de Año",
      msg: `${(settings.restaurantMode ? restaurantTexts : shopTexts).question} ${OPENING_BALANCES}`,
      action: () => resetYear(year),
    });
  return { isExporting, exportWorkbook, confirmReset: exportedYear ? () => askForReset(exportedYear) : undefined };
}
