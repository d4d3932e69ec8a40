import { ChevronDown } from "lucide-react";
import { type ReactNode, useId } from "react";
import { QuorviStatusBadge } from "../ui/controls/QuorviStatusBadge";

interface FoldedBlockProps {
  id?: string;
  title: string;
  text?: string;
  /** The current state of the settings, visible without opening the block. */
  badge?: string;
  isOpen: boolean;
  /** Opens or closes the block. When missing, the title can't be pressed. */
  onToggle?: () => void;
  /** The settings. They are only rendered while the block is open, since that can be expensive. */
  children: ReactNode;
}

/** Hides settings that few people need behind their title. */
export function FoldedBlock({ id, title, text, badge, isOpen, onToggle, children }: FoldedBlockProps) {
  const contentId = useId();
  return (
    <section id={id} aria-label={title} className="min-w-0 scroll-mt-16 rounded-card border border-line bg-surface">
      <h3>
        <button
          type="button"
          aria-expanded={isOpen}
          aria-controls={isOpen ? contentId : undefined}
          disabled={!onToggle}
          onClick={onToggle}
          className="flex min-h-14 w-full items-center gap-3 rounded-card p-4 text-left"
        >
          <span className="flex min-w-0 flex-1 flex-wrap items-center gap-x-3 gap-y-2">
            <span className="min-w-0 flex-1 basis-[12rem]">
              <span className="block font-semibold">{title}</span>
              {text && <span className="mt-1 block text-muted text-small">{text}</span>}
            </span>
            {badge && <QuorviStatusBadge label={badge} />}
          </span>
          <ChevronDown
            size={20}
            aria-hidden
            className={`shrink-0 text-muted transition-transform ${isOpen ? "rotate-180" : ""}`}
          />
        </button>
      </h3>
      {isOpen && (
        <div id={contentId} className="flex flex-col gap-3 px-4 pb-4">
          {children}
        </div>
      )}
    </section>
  );
}
