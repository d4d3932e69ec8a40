import type { ReactNode } from "react";
import { EmptyPlace } from "./EmptyPlace";
import { ScreenLoading } from "./ScreenLoading";

/**
 * How much of a list this device has: "reading" while it looks at its own copy, "arriving" while the cloud sends the rest,
 * "partial" while the rest can't be had: without a network, or on a line that broke.
 */
export type ListCompleteness = "reading" | "arriving" | "whole" | "partial";

const FROM_LEAST = ["reading", "arriving", "partial", "whole"] as const satisfies ListCompleteness[];

/** For what is put together from several lists. */
export const findLeastComplete = (lists: readonly ListCompleteness[]): ListCompleteness =>
  FROM_LEAST.find((completeness) => lists.includes(completeness)) ?? "whole";

/** Whether more may come by itself in a moment. */
export const isOnItsWay = (completeness: ListCompleteness) => completeness === "reading" || completeness === "arriving";

/** The short form, for a line in place of a figure. */
export const describeAwaited = (completeness: ListCompleteness) =>
  isOnItsWay(completeness) ? "Cargando..." : "Falta la conexión.";

interface EmptyListProps {
  completeness: ListCompleteness;
  /** Says what is loaded, such as "Cargando pedidos...". */
  loadingText: string;
  /** Says that there is none. */
  children?: ReactNode;
}

/** Stands where a list has nothing to show. Only a list that is all here may say that there is none. */
export function EmptyList({ completeness, loadingText, children }: EmptyListProps) {
  if (completeness === "whole") return children;
  // The device's own copy is there in a moment: no wheel flashes up for it.
  if (completeness === "reading") return null;
  if (completeness === "arriving") return <ScreenLoading label={loadingText} />;
  return (
    <EmptyPlace
      title="Este dispositivo aún no lo tiene todo."
      text="Lo que falta aparece aquí en cuanto haya conexión a internet."
    />
  );
}
