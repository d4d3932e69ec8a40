const LABELS: Partial<Record<string, string>> = {
  active: "Activa",
  paused: "Pausada",
  under_review: "En revisión",
  closed: "Cerrada",
};

/** Returns the status as the marketplace shows it to sellers. Unknown ones are returned unchanged. */
export const getListingStatusLabel = (status: string): string => LABELS[status] ?? status;
