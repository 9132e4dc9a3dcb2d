#pragma once

/// The date and time entries of the conversion matrix. Text is read and written in the format of the date or time
/// value, straight through the target's storage; a refused text throws `xValueError` and changes nothing.

namespace qmx {

class I_Value;

// From a text value.
void Convert_str_date(I_Value const* source, I_Value* target);
void Convert_str_time(I_Value const* source, I_Value* target);
void Convert_str_datetime(I_Value const* source, I_Value* target);

// From the first 11, 12 and 24 bytes of a binary value, read as 8-bit text.
void Convert_bin_date(I_Value const* source, I_Value* target);
void Convert_bin_time(I_Value const* source, I_Value* target);
void Convert_bin_datetime(I_Value const* source, I_Value* target);

// Into a text value, cut to its length.
void Convert_date_str(I_Value const* source, I_Value* target);
void Convert_time_str(I_Value const* source, I_Value* target);
void Convert_datetime_str(I_Value const* source, I_Value* target);

// The common fields, through the target's setters. A date-time keeps its other half.
void Convert_date_datetime(I_Value const* source, I_Value* target);
void Convert_time_datetime(I_Value const* source, I_Value* target);
void Convert_datetime_date(I_Value const* source, I_Value* target);
void Convert_datetime_time(I_Value const* source, I_Value* target);

// A date and a time have nothing in common: the target becomes empty.
void Convert_date_time(I_Value const* source, I_Value* target);
void Convert_time_date(I_Value const* source, I_Value* target);

}  // namespace qmx
