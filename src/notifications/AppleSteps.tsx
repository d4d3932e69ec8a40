/** Browsers on iPhones and iPads allow notices only to what was added to the home screen. There, `button` turns them on. */
export function AppleSteps({ button }: { button: string }) {
  return (
    <div className="rounded-control bg-surface-2 p-3 text-small">
      <p className="font-semibold">Activar avisos en iPhone o iPad</p>
      <ol className="my-1 list-decimal pl-5">
        <li>Abre el menú Compartir del navegador.</li>
        <li>Elige Agregar a pantalla de inicio.</li>
        <li>Abre Quorvi desde el nuevo icono y pulsa {button} dentro de la app instalada.</li>
      </ol>
      <p className="text-muted">
        Apple permite Web Push desde la app agregada a inicio y después de tocar voluntariamente el botón de permiso.
      </p>
    </div>
  );
}
