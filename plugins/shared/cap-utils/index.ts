export { capSeverityColors, capSeverityOrder, type CapSeverity } from './capSeverity';
