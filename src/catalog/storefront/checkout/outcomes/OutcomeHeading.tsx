/*
 * Draws the head of an outcome, where one of three signs sets the icon and its colours.
 */
import { CircleCheck, CircleX, Clock } from "lucide-react";
import type { ReactNode } from "react";

/**
 * The keys are also the permitted values of `sign`, so a new entry can be used at once.
 */
const SIGNS = {
  done: { Icon: CircleCheck, className: "bg-good-ground text-good" },
  waiting: { Icon: Clock, className: "bg-warn-ground text-warn" },
  failed: { Icon: CircleX, className: "bg-bad-ground text-bad" },
};

interface OutcomeHeadingProps {
  sign: keyof typeof SIGNS;
  title: string;
  children: ReactNode;
}

/** Shows the result of an order with a sign and a title. */
export function OutcomeHeading({ sign, title, children }: OutcomeHeadingProps) {
  // The icon is hidden from screen readers, so the title must tell the result by itself.
  const { Icon, className } = SIGNS[sign];
  return (
    <div role="status" className="flex flex-col items-center gap-2 text-center">
      <span className={`grid size-14 place-items-center rounded-full ${className}`}>
        <Icon size={30} aria-hidden />
      </span>
      <h3 className="font-semibold text-title">{title}</h3>
      <p className="max-w-md text-muted">{children}</p>
    </div>
  );
}
