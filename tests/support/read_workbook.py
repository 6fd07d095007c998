"""Prints the first sheet of a workbook as JSON, as openpyxl reads it."""

import json
import sys

import openpyxl

book = openpyxl.load_workbook(sys.argv[1])
sheet = book.active
results = openpyxl.load_workbook(sys.argv[1], data_only=True).active
cells = {
    cell.coordinate: {
        "value": results[cell.coordinate].value,
        "formula": cell.value if cell.data_type == "f" else None,
        "format": cell.number_format,
        "link": cell.hyperlink and cell.hyperlink.target,
        "border": cell.border.bottom.style,
    }
    for row in sheet.iter_rows()
    for cell in row
}
levels = [sheet.row_dimensions[row].outlineLevel for row in range(1, sheet.max_row + 1)]
merged = [str(area) for area in sheet.merged_cells.ranges]
json.dump(
    {"cells": cells, "levels": levels, "merged": merged, "size": sheet.dimensions, "sheets": book.sheetnames}, sys.stdout
)
