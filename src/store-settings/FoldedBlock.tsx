import { ChevronDown } from "lucide-react";
import { type ReactNode, useId } from "react";
import { QuorviStatusBadge } from "../ui/controls/QuorviStatusBadge";

interface FoldedBlockProps {
  id?: string;
  title: string;
  text?: string;
  /** How it stands, for whoever doesn't open it. */
  badge?: string;
  isOpen: boolean;
  /** Without it the title opens nothing. */
  onToggle?: () => void;
  /** Drawn only while it is open: it can cost something. */
  children: ReactNode;
}

/** Settings that few people need, behind their title. */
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
