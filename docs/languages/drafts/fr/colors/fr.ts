export default {
  COLORS_SELECT_OVERLAY: 'Choisir la couche\u00A0:',
  COLORS_ADD_LINE: 'Ajouter une ligne',
  COLORS_IMPORT_EXPORT: 'Importer / exporter les couleurs',
  COLORS_LOAD_DEFAULT: 'Couleurs par défaut',
  COLORS_SAVE: 'Enregistrer les couleurs',
  COLORS_DEV_INFO: 'Vous pouvez exporter ou importer ici un dégradé, s’il est au bon format. Il suffit de copier-coller le contenu du champ ci-dessous\u00A0:',
  COLORS_IMPORT_GRADIENT: 'Importer le dégradé',
  COLORS_CHANGE_VALUE: 'Modifier la valeur',
  COLORS_CHANGE_COLOR: 'modifier la couleur',
  COLORS_CLOSE_PICKER: 'Fermer le sélecteur de couleur',
  COLORS_REMOVE_LINE: 'Supprimer la ligne',
  COLORS_MODIFIED: '{{name}} (modifié)',
};
