const GIGABYTE = 1024 ** 3;

export function formatOfflineMediaLimit(bytes: unknown): string {
  const gigabytes = Number(bytes) / GIGABYTE;
  if (!(gigabytes > 0)) return "5 GB";
  const maximumFractionDigits = gigabytes >= 10 ? 0 : 2;
  return `${gigabytes.toLocaleString("es-CO", { maximumFractionDigits })} GB`;
}

/** For a catalog whose pictures don't all fit on the buyer's device. */
export function buildOfflineStorageLimitMessage({
  offlineMediaLimitBytes,
}: {
  offlineMediaLimitBytes?: unknown;
}): string {
  const limit = formatOfflineMediaLimit(offlineMediaLimitBytes);
  return `Límite de almacenamiento offline alcanzado. Tu catálogo es muy pesado y ya ocupa ${limit}; lo limitamos para no abusar de tu almacenamiento. Algunos productos no se mostrarán completos sin internet. Puedes dejarlo así o desbloquear el límite en ajustes del catálogo.`;
}
