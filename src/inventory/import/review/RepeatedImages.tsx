/*
 * Lists the pictures that the store holds in `repeatedImages` and lets people remove one of them,
 * or all, from the found products. Both kinds of removal go through `remove`, which takes picture
 * keys and writes the changed items back to the store. Pressing a picture sets `preview` instead,
 * which leaves the items as they are.
 */
import { useStore } from "zustand";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { type CatalogImport, findItemPage, showItems } from "../catalogImport";
import { removeImagesByKey } from "../importImages";
import { ResolvedImportImage } from "../ResolvedImportImage";

/** Offers to remove pictures that appear with several products, since they mostly belong to none of them. */
export function RepeatedImages({ panel }: { panel: CatalogImport }) {
  const { store, texts, resolver } = panel;
  const groups = useStore(store, (state) => state.repeatedImages);
  if (groups.length === 0) return null;
  // A repeated picture belongs to no single product, so the lookup gets an empty item and has only
  // the state to go by.
  const sourcePageUrl = findItemPage({}, store.getState());
  // The updater form starts from the items in the store at the moment of the click. The button for
  // all pictures passes every key in one call, so there is one state change instead of one for
  // each group.
  const remove = (keys: string[]) => store.setState(({ items }) => showItems(removeImagesByKey(items, keys)));
  return (
    <section className="flex flex-col gap-3 rounded-card border border-line p-4">
      <div className="flex flex-wrap items-start gap-3">
        <div className="min-w-0 flex-[1_1_16rem]">
          <h3 className="font-semibold">Imagenes repetidas detectadas</h3>
          <p className="text-muted text-small">{texts.repeatedImagesHelp}</p>
        </div>
        <QuorviSecondaryButton onClick={() => remove(groups.map(({ key }) => key))}>Quitar todas</QuorviSecondaryButton>
      </div>
      <ul className="-mx-4 flex gap-3 overflow-x-auto px-4">
        {groups.map(({ key, image, count }) => (
          <li key={key} className="flex w-36 shrink-0 flex-col text-small">
            <button
              type="button"
              aria-label="Ver imagen repetida"
              onClick={() => store.setState({ preview: { image, sourcePageUrl } })}
              className="overflow-hidden rounded-control border border-line bg-surface-2 hover:border-ink"
            >
              <ResolvedImportImage
                source={image}
                sourcePageUrl={sourcePageUrl}
                resolver={resolver}
                alt=""
                className="h-20 w-full"
              />
            </button>
            <span className="mt-1 text-muted">{texts.repeatedImageCount(count)}</span>
            <button type="button" onClick={() => remove([key])} className="min-h-11 text-left font-medium underline">
              Quitar de todos
            </button>
          </li>
        ))}
      </ul>
    </section>
  );
}
