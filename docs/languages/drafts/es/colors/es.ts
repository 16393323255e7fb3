/**
 * Spanish texts for the colour editor, from choosing a layer to editing, saving and exchanging
 * gradients. The placeholder {{name}} must survive translation; the adjective after it is
 * feminine, to agree with "capa".
 */
export default {
  COLORS_SELECT_OVERLAY: 'Elige una capa:',
  COLORS_ADD_LINE: 'Añadir línea',
  COLORS_IMPORT_EXPORT: 'Importar / exportar colores',
  COLORS_LOAD_DEFAULT: 'Colores predeterminados',
  COLORS_SAVE: 'Guardar los colores',
  COLORS_DEV_INFO: 'Aquí puedes exportar o importar un degradado, siempre que tenga el formato correcto. Basta con copiar o pegar el contenido del campo de abajo:',
  COLORS_IMPORT_GRADIENT: 'Importar degradado',
  COLORS_CHANGE_VALUE: 'Cambiar valor',
  COLORS_CHANGE_COLOR: 'cambiar color',
  COLORS_CLOSE_PICKER: 'Cerrar el selector de color',
  COLORS_REMOVE_LINE: 'Quitar línea',
  COLORS_MODIFIED: '{{name}} (modificada)',
};
