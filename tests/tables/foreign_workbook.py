"""make FILE: a workbook as another program writes it. Else prints what is in one, as JSON."""

import json
import sys

import openpyxl
from openpyxl.chart import BarChart, Reference
from openpyxl.styles import Font

if sys.argv[1] == "make":
    book = openpyxl.Workbook()
    data = book.active
    data.title = "Data"
    for i in range(1, 6):
        data.append([i, i * i])
    data["C1"] = "=SUM(B1:B5)"
    data["C1"].font = Font(bold=True)
    chart = BarChart()
    chart.add_data(Reference(data, min_col=2, min_row=1, max_row=5))
    data.add_chart(chart, "E2")
    book.create_sheet("sheet1")
    book.save(sys.argv[2])
else:
    book = openpyxl.load_workbook(sys.argv[1])
    data, last = book.worksheets[0], book.worksheets[-1]
    json.dump(
        {
            "sheets": book.sheetnames,
            "formula": data["C1"].value,
            "bold": data["C1"].font.bold,
            "charts": len(data._charts),
            "text": last["A1"].value,
            "kind": last["A1"].data_type,
            "border": last["A1"].border.left.style,
            "wrapped": last["A1"].alignment.wrap_text,
            "merged": [str(area) for area in last.merged_cells.ranges],
        },
        sys.stdout,
    )
