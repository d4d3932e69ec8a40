import { ArrowLeft, X } from "lucide-react";
import { type ReactNode, type RefObject, use, useEffect, useLayoutEffect, useRef } from "react";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { StoreLook } from "../storeLook";
import { paintWindow } from "../windowGround";
import type { StoreDetailProps } from "./storeDetail";

interface DetailFrameProps extends StoreDetailProps {
  children: ReactNode;
}

/** Shows the product in a dialog over the store's page. On a phone it fills the screen, and the photo comes first. */
export function DetailWindow({ product, look, words, themeStyle, onClose, children }: DetailFrameProps) {
  const ground = paintWindow(use(StoreLook), look.isDark);
  return (
    <QuorviModal
      isOpen
      hasAddress
      onClose={onClose}
      title={product.name || words.product}
      hideHeader={look.isWide}
      maxWidth={`${look.isWide ? "sm:max-w-[92rem]" : "sm:max-w-[72rem]"} ${ground.className}`}
      mobileFull
      allowTouchScroll
      panelStyle={{ ...themeStyle, ...ground.style }}
      titleClassName="truncate text-body text-muted"
      bodyClassName="p-0!"
    >
      {look.isWide && (
        <div className="sticky top-0 z-2 flex h-0 justify-end">
          <button
            type="button"
            aria-label="Cerrar detalle"
            onClick={onClose}
            className="m-3 grid size-11 shrink-0 place-items-center rounded-full border border-line bg-surface text-ink"
          >
            <X size={20} aria-hidden />
          </button>
        </div>
      )}
      {children}
    </QuorviModal>
  );
}

/** Shows the product as a page, in place of everything between the store's header and footer. */
export function DetailPage({ product, look, words, onClose, children }: DetailFrameProps) {
  const theme = use(StoreLook);
  const ground = paintWindow(theme, look.isDark);
  const page = useRef<HTMLElement>(null);
  usePlaceOfItsOwn(page);
  return (
    <main
      ref={page}
      tabIndex={-1}
      aria-label={product.name || words.product}
      data-premium-product-page="true"
      className={`flex min-h-dvh flex-col outline-none ${ground.className}`}
      style={ground.style}
    >
      <div className="sticky top-0 z-30 border-line border-b" style={ground.style}>
        <div className={`mx-auto flex items-center gap-2 px-2 lg:px-4 ${theme.sectionWidthClassName}`}>
          <button
            type="button"
            aria-label={words.back}
            onClick={onClose}
            className="flex min-h-12 min-w-11 shrink-0 items-center gap-2 px-2 font-semibold lg:-ml-2"
          >
            <ArrowLeft size={20} aria-hidden className="shrink-0" />
            <span className="max-sm:hidden">{words.back}</span>
          </button>
          <p className="min-w-0 flex-1 truncate text-muted">{product.name}</p>
        </div>
      </div>
      <div className={`mx-auto flex w-full flex-1 flex-col lg:px-4 ${theme.sectionWidthClassName}`}>{children}</div>
    </main>
  );
}

/**
 * Scrolls to the top and moves the focus to the product. When the product is closed, the focus returns to its link in
 * the store.
 */
function usePlaceOfItsOwn(page: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    window.scrollTo({ top: 0, behavior: "instant" });
    page.current?.focus({ preventScroll: true });
  }, [page]);
  useEffect(() => {
    const address = location.href;
    // Runs when the product is closed and the store is visible again.
    return () => [...document.links].find(({ href }) => href === address)?.focus({ preventScroll: true });
  }, []);
}
