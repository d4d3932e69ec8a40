/*
 * Shows the available pages as toggle buttons in a full-screen sheet. Each press goes straight
 * into the draft held by the bar object, so there is nothing to confirm here and closing the sheet
 * keeps the choice. The store is written only when the toolbar's save button is pressed.
 */
import { useQuorviLanguage } from "../../../core/preferences/QuorviLanguageProvider";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { BottomBar } from "./useBottomBarEditor";

/** Chooses the pages of the bottom bar. */
export function PagePickerSheet({ bar }: { bar: BottomBar }) {
  const { translate } = useQuorviLanguage();
  const { pages, items } = bar;
  // Changes only the flag for the sheet; the draft goes on, and the person is back at the bar to
  // arrange it.
  const close = () => bar.setIsPickerOpen(false);
  return (
    <QuorviModal
      isOpen={bar.isPickerOpen}
      onClose={close}
      title={translate("Añadir o quitar accesos", "Add or remove shortcuts")}
      mobileFull
      backLayerPriority={1200}
    >
      <section className="flex flex-col gap-3">
        <h3 className="font-semibold text-small">{translate("Páginas disponibles", "Available pages")}</h3>
        <div className="grid grid-cols-2 gap-2">
          {pages.map(({ id, label, icon: Icon }) => {
            // Read from the resolved items, not remembered per button, so a refused press changes
            // nothing here. With six pages chosen, pressing a seventh leaves it unpressed.
            const isShown = items.some((item) => item.id === id);
            return (
              <button
                key={id}
                type="button"
                aria-pressed={isShown}
                onClick={() => bar.toggleQuickNavItem(id)}
                className={`flex min-h-12 min-w-0 items-center gap-3 rounded-control border px-3 text-left font-medium ${isShown ? "border-chosen bg-chosen text-on-chosen" : "border-line bg-surface text-ink"}`}
              >
                <Icon size={18} strokeWidth={1.8} className="shrink-0" aria-hidden />
                <span className="min-w-0">{label}</span>
              </button>
            );
          })}
        </div>
        <div data-quorvi-modal-actions="true">
          <QuorviSecondaryButton onClick={close} className="w-full">
            {translate("Volver a ordenar", "Back to sorting")}
          </QuorviSecondaryButton>
        </div>
      </section>
    </QuorviModal>
  );
}
