/*
 * Opens the metrics dialog with one of four clients, each standing for a way the cloud can answer:
 * figures, no visits, an error or silence. The opened name is the only state, and it selects the
 * client. `answerWith` turns a function of the period into such a client, and `inventMonth`
 * supplies the figures.
 */
import { useState } from "react";
import CatalogMetricsModal from "../src/catalog/metrics/CatalogMetricsModal";
import type { CatalogAnalyticsSummary } from "../src/catalog/metrics/catalogMetrics";
import type { CatalogMetricsSource } from "../src/catalog/metrics/useCatalogMetrics";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { Section } from "./Section";

/**
 * The long name and the empty one try the layout at its extremes.
 */
const goods = ["Café de origen 500 g", "Morral escolar impermeable con estuche y tapa para la lluvia", "Panela", ""];

function inventMonth(periodDays: number): CatalogAnalyticsSummary {
  // Dates are built and printed in UTC, so the time zone can't shift a day. Every sixth day from
  // the first has no visits; index 7 gives 259 % 190 = 69.
  const days = Array.from({ length: periodDays }, (_, index) => ({
    date: new Date(Date.UTC(2026, 2, 1 + index)).toISOString().slice(0, 10),
    visits: index % 6 === 0 ? 0 : (index * 37) % 190,
  }));
  // Only `days` follows the period; the totals are fixed. Each shift halves a figure: 6,000,
  // 3,000, 1,500, 750.
  return {
    totals: { visits: 12_480, productViews: 30_211, addToCart: 2_019, checkoutStarts: 640, orders: 312 },
    conversionRate: 2.5,
    days,
    sources: ["direct", "social", "google_ads", "kiosk"].map((source, index) => ({ source, visits: 6_000 >> index })),
    products: goods.map((productName, index) => ({
      productId: `p${index}`,
      productName,
      views: 4_100 >> index,
      addToCart: 90 >> index,
    })),
  };
}

const answerWith = (answer: (periodDays: number) => Promise<unknown>): CatalogMetricsSource["client"] => ({
  // A request without `periodDays` becomes `Number(false)`, which is 0.
  getCatalogAnalyticsSummary: <Answer,>(request = {}) =>
    answer(Number("periodDays" in request && request.periodDays)) as Promise<Answer>,
});

const clients = {
  "Con visitas": answerWith(async (periodDays) => inventMonth(periodDays)),
  "Sin visitas": answerWith(async () => ({ days: inventMonth(30).days?.map((day) => ({ ...day, visits: 0 })) })),
  "Con un error": answerWith(() => Promise.reject(new Error("No tienes acceso a los datos de esta tienda."))),
  "Sin respuesta": answerWith(() => new Promise(() => {})),
};

export function CatalogMetrics() {
  const [open, setOpen] = useState<keyof typeof clients>();
  // The dialog stays mounted while closed and needs a client even then, hence the fallback.
  return (
    <Section title="Métricas del catálogo">
      <div className="grid grid-cols-2 gap-2">
        {(Object.keys(clients) as (keyof typeof clients)[]).map((name) => (
          <QuorviSecondaryButton key={name} onClick={() => setOpen(name)}>
            {name}
          </QuorviSecondaryButton>
        ))}
      </div>
      <CatalogMetricsModal
        isOpen={open !== undefined}
        onClose={() => setOpen(undefined)}
        client={clients[open ?? "Sin visitas"]}
        ownerUid="owner"
        storeId="s1"
        profileId="owner"
      />
    </Section>
  );
}
