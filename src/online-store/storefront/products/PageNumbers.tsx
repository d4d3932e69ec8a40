/*
 * Draws the buttons for the previous, the next and the numbered pages, and leaves the open page to
 * its parent, which hears of each press through onChange.
 */
import { ChevronLeft, ChevronRight } from "lucide-react";

interface PageNumbersProps {
  /**
   * Counted from 1, not from 0: the back button is disabled at 1 and the forward button at
   * pageCount.
   */
  page: number;
  pageCount: number;
  onChange: (page: number) => void;
}

const BUTTON =
  "grid h-11 min-w-8 place-items-center sm:min-w-11 rounded-control border border-transparent tabular-nums enabled:hover:border-current disabled:opacity-40 aria-[current=page]:border-current aria-[current=page]:font-bold";

/** Leads through the pages of a list. */
export function PageNumbers({ page, pageCount, onChange }: PageNumbersProps) {
  // An ellipsis goes before a number that is more than 1 above its left neighbour. The first
  // number is compared with 0, so page 1 gets none.
  return (
    <nav aria-label="Paginación de productos" className="flex flex-wrap items-center justify-center sm:gap-1">
      <button
        type="button"
        aria-label="Página anterior"
        disabled={page === 1}
        onClick={() => onChange(page - 1)}
        className={BUTTON}
      >
        <ChevronLeft size={18} aria-hidden />
      </button>
      {listPageNumbers(page, pageCount).map((number, place, numbers) => (
        <span key={number} className="flex items-center sm:gap-1">
          {number - (numbers[place - 1] ?? 0) > 1 && <span aria-hidden>…</span>}
          <button
            type="button"
            aria-current={number === page ? "page" : undefined}
            onClick={() => onChange(number)}
            className={BUTTON}
          >
            {number}
          </button>
        </span>
      ))}
      <button
        type="button"
        aria-label="Página siguiente"
        disabled={page === pageCount}
        onClick={() => onChange(page + 1)}
        className={BUTTON}
      >
        <ChevronRight size={18} aria-hidden />
      </button>
    </nav>
  );
}

const FEW_PAGES = 7;

/** Returns all numbers when there are few pages. Otherwise the first, the last and those around the open page. */
export function listPageNumbers(page: number, pageCount: number): number[] {
  const all = Array.from({ length: pageCount }, (_, index) => index + 1);
  if (pageCount <= FEW_PAGES) return all;
  // Page 5 of 10 gives 1, 3, 4, 5, 6, 7, 10, with gaps before 3 and 10. The numbers stay ascending
  // and unique, which the ellipses and the keys depend on.
  return all.filter((number) => number === 1 || number === pageCount || Math.abs(number - page) <= 2);
}
