/*
 * Puts the review together: a summary of the source, an alert if there is a message, the repeated
 * pictures and then one card for each found product. All parts read the same store, so a choice on
 * a card also changes the count in the header. `places` gives each card its number, and
 * `describeBatch` turns the pagination of the batch into a line of progress.
 */
import { useEffect, useMemo, useRef } from "react";
import { useStore } from "zustand";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { CardList } from "../../../ui/longList/CardList";
import { type CatalogImport, type ImportBatch, isItemSelected, NO_RESULT } from "../catalogImport";
import type { CatalogImportReviewItem } from "../importResult";
import { describeImportCounts } from "../importSession";
import { RepeatedImages } from "./RepeatedImages";
import { ReviewItemCard } from "./ReviewItemCard";

/**
 * Defined outside the component so that the list gets the same function on every render.
 */
const readId = ({ importId }: CatalogImportReviewItem) => importId;

/** Shows everything that was found, to choose from. */
export function ReviewStep({ panel }: { panel: CatalogImport }) {
  const { store, adapt } = panel;
  const items = useStore(store, (state) => state.items);
  const message = useStore(store, (state) => state.message);
  // Numbers the items by `importId`, beginning with 1, so the third item gets 3. If two items
  // shared an id, both would show the later number.
  const places = useMemo(() => new Map(items.map((item, index) => [item.importId, index + 1])), [items]);
  const alert = useRef<HTMLParagraphElement>(null);
  // People who have scrolled down the list wouldn't see the message.
  useEffect(() => {
    // Runs when the text of the message changes, so setting the same text twice in a row scrolls
    // only once.
    if (message) alert.current?.scrollIntoView({ block: "center" });
  }, [message]);
  return (
    <>
      <ReviewHeader panel={panel} />
      {message && (
        <p ref={alert} role="alert" className="rounded-control bg-bad-ground px-3 py-2 text-bad">
          {adapt(message)}
        </p>
      )}
      <RepeatedImages panel={panel} />
      <CardList items={items} readKey={readId}>
        {(item) => <ReviewItemCard panel={panel} item={item} place={places.get(item.importId) ?? 0} />}
      </CardList>
    </>
  );
}

/**
 * Its button drops the results and goes back to choosing a source. `step` is written after the
 * spread of `NO_RESULT`, so "idle" wins whatever that object holds.
 */
function ReviewHeader({ panel }: { panel: CatalogImport }) {
  const { store, texts, adapt } = panel;
  const source = useStore(store, (state) => state.source);
  const items = useStore(store, (state) => state.items);
  const batch = useStore(store, (state) => state.batch);
  const destination = adapt(panel.getShell().reviewDestination ?? "Inventario");
  return (
    <section className="flex flex-wrap items-start gap-3">
      <div className="min-w-0 flex-[1_1_16rem]">
        <h3 className="wrap-anywhere font-semibold">{adapt(source?.title) || texts.analyzedSource}</h3>
        {source?.platformLabel && <p className="text-muted text-small">Fuente detectada: {source.platformLabel}</p>}
        <p>{texts.newItems(items.length)}</p>
        <p>
          {items.filter(isItemSelected).length} seleccionados para revisar en {destination}
        </p>
        {batch && <p className="text-muted text-small tabular-nums">{describeBatch(batch)}</p>}
      </div>
      <QuorviSecondaryButton onClick={() => store.setState({ ...NO_RESULT, step: "idle" })}>
        Cambiar fuente
      </QuorviSecondaryButton>
    </section>
  );
}

/**
 * Fills gaps in the pagination before it is put into words.
 */
function describeBatch({ pagination }: ImportBatch): string {
  const { foundCount: found = 0, nextOffset, processed: read = 0, remaining, totalExact } = pagination;
  // `nextOffset` takes precedence over the processed count. With 50 found, a `nextOffset` of 20
  // and 15 processed, this gives 20.
  const processed = nextOffset ?? read;
  // A given `remaining` is used as it is. Otherwise the example leaves 50 - 20 = 30, and the lower
  // limit of 0 covers a found count that is missing or smaller than the processed one.
  const left = remaining ?? Math.max(0, found - processed);
  return describeImportCounts({ found, processed, remaining: left, exact: totalExact === true });
}
