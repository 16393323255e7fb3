/**
 * Empty table whose presence still makes readTables list `products` as a group.
 */
export default {};
