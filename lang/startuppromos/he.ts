/**
 * Hebrew update warning, right to left around the Latin name.
 */
export default {
  STARTUP_OBSOLETE_APP: 'הגרסה הזו של אפליקציית Kovra <b>מיושנת</b> ותפסיק לפעול בקרוב. <b>עדכן את אפליקציית Kovra</b> לגרסה האחרונה.',
};
