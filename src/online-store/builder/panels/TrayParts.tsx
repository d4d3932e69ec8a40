import type { LucideIcon } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";

interface TrayBlockProps extends Omit<ComponentProps<"section">, "title"> {
  title: string;
  text: string;
  /** Stands to the right of the title. */
  aside?: ReactNode;
}

export function TrayBlock({ title, text, aside, children, ...marks }: TrayBlockProps) {
  return (
    <section {...marks} className="flex min-w-0 scroll-mt-10 flex-col gap-2">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <div className="flex flex-wrap items-baseline gap-x-2">
          <h3 className="font-semibold text-small">{title}</h3>
          <p className="text-caption text-muted">{text}</p>
        </div>
        {aside}
      </div>
      {children}
    </section>
  );
}

/** A list in one scrolling line, which leaves the page its space. The wheel of a mouse scrolls it sideways. */
export function TrayRow(list: ComponentProps<"ul">) {
  return (
    <ul
      {...list}
      onWheel={({ currentTarget, deltaX, deltaY }) => {
        if (deltaX === 0) currentTarget.scrollLeft += deltaY;
      }}
      className="flex gap-2 overflow-x-auto pb-1"
    />
  );
}

interface TrayItemProps extends ComponentProps<"button"> {
  icon?: LucideIcon;
  name: string;
  description: string;
}

/** An item that is added to the active page by a press. */
export function TrayItem({ icon: Icon, name, description, ...button }: TrayItemProps) {
  return (
    <li className="w-48 shrink-0">
      <button
        {...button}
        type="button"
        className="flex size-full items-start gap-2 rounded-control border border-line bg-surface p-2 text-left hover:border-ink"
      >
        {Icon && <Icon size={17} strokeWidth={1.8} className="mt-0.5 shrink-0 text-muted" aria-hidden />}
        <span className="min-w-0">
          <span className="block truncate font-medium text-small">{name}</span>
          <span className="line-clamp-2 text-caption text-muted">{description}</span>
        </span>
      </button>
    </li>
  );
}

interface TrayChipProps extends ComponentProps<"button"> {
  /** Missing for a chip that opens something instead of being selected. */
  isChosen?: boolean;
}

export function TrayChip({ isChosen, ...button }: TrayChipProps) {
  return (
    <button
      {...button}
      type="button"
      aria-pressed={isChosen}
      className="min-h-7 rounded-full border border-line px-2.5 text-caption hover:border-ink aria-pressed:border-chosen aria-pressed:bg-chosen aria-pressed:text-on-chosen pointer-coarse:min-h-11"
    />
  );
}
