/*
 * Shows a catalog's statistics in a window, with a choice of period and a button to load them
 * again. The outer component holds the period, and the inner one passes it to the hook, which
 * loads whenever it changes. What the hook returns decides what is visible: an error replaces the
 * figures, a first load shows a waiting text, and a later load leaves the previous figures in
 * place.
 */
import { RefreshCw } from "lucide-react";
import { useState } from "react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviSegmentedControl } from "../../ui/controls/QuorviSegmentedControl";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { ScreenLoading } from "../../ui/ScreenLoading";
import { CatalogFigures } from "./CatalogFigures";
import { type CatalogMetricsPeriod, catalogMetricsPeriods, readCatalogAnalytics } from "./catalogMetrics";
import { type CatalogMetricsSource, useCatalogMetrics } from "./useCatalogMetrics";

interface CatalogMetricsModalProps extends CatalogMetricsSource {
  isOpen: boolean;
  onClose: () => void;
}

/** Shows how buyers use the store's catalog. */
export default function CatalogMetricsModal({ isOpen, onClose, ...source }: CatalogMetricsModalProps) {
  // The period is kept outside the modal's content, so it survives if that content is removed
  // while the window is closed.
  const [periodDays, setPeriodDays] = useState<CatalogMetricsPeriod>(30);
  return (
    <QuorviModal
      isOpen={isOpen}
      onClose={onClose}
      title="Métricas del catálogo"
      maxWidth="sm:max-w-4xl"
      backLayerId="catalog:metrics"
    >
      <CatalogMetrics source={source} periodDays={periodDays} onPeriodChoose={setPeriodDays} />
    </QuorviModal>
  );
}

interface CatalogMetricsProps {
  source: CatalogMetricsSource;
  periodDays: CatalogMetricsPeriod;
  onPeriodChoose: (periodDays: CatalogMetricsPeriod) => void;
}

function CatalogMetrics({ source, periodDays, onPeriodChoose }: CatalogMetricsProps) {
  // Without an owner or a store the hook requests nothing, so there is neither a summary nor
  // loading. The figures then appear as zeros with their texts for empty lists. After an error the
  // summary is gone, so a retry shows the waiting text again.
  const { summary, isLoading, error, refresh } = useCatalogMetrics(source, periodDays);
  return (
    <div className="flex flex-col gap-4">
      <div className="flex items-center gap-2">
        <QuorviSegmentedControl
          aria-label="Periodo de métricas"
          value={periodDays}
          onChange={onPeriodChoose}
          options={catalogMetricsPeriods}
          className="min-w-0 flex-1 max-sm:[&_button]:px-2 sm:flex-none"
        />
        <QuorviSecondaryButton
          icon={RefreshCw}
          title="Actualizar métricas"
          aria-label="Actualizar métricas"
          loading={isLoading}
          onClick={refresh}
          className="ml-auto w-11 shrink-0 px-0!"
        />
      </div>
      {error && (
        <p role="alert" className="rounded-control bg-bad-ground px-3 py-2 text-bad">
          {error}
        </p>
      )}
      {isLoading && !summary && <ScreenLoading label="Consultando métricas..." />}
      {!error && (summary || !isLoading) && <CatalogFigures {...(summary ?? readCatalogAnalytics(undefined))} />}
    </div>
  );
}
