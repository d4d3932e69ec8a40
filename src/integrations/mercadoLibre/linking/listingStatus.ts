const LABELS: Partial<Record<string, string>> = {
  active: "Activa",
  paused: "Pausada",
  under_review: "En revisión",
  closed: "Cerrada",
};

/** As a seller reads it on the marketplace. One that we don't know stands as it came. */
export const getListingStatusLabel = (status: string): string => LABELS[status] ?? status;
