/** Says that figures are incomplete, on a device that lost the network before it had read everything the store sold. */
export function IncompleteFigures() {
  return (
    <p className="rounded-control bg-warn-ground px-3 py-2 text-small text-warn">
      Este dispositivo aún no tiene todas las ventas: las cifras están incompletas. Se completan con conexión.
    </p>
  );
}
